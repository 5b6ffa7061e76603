import { type ComponentType, type ReactNode, useLayoutEffect, useState } from 'react'
import { ScreenLoading } from './ScreenLoading'

/**
 * A screen whose code is fetched when it is first shown. `Waiting` stands there until then, `null` for nothing.
 * It does without `lazy`, because React holds back what follows a Suspense placeholder for 300 ms.
 */
export function lazyScreen<Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
  Waiting: ComponentType | null = ScreenLoading,
): (props: Props) => ReactNode {
  let loaded: ComponentType<Props> | undefined
  return function LazyScreen(props) {
    const [Screen, show] = useState(() => loaded)
    const [failure, fail] = useState<{ error: unknown }>()

    useLayoutEffect(() => {
      if (Screen) return
      load().then(
        code => {
          loaded = code[name]
          show(() => code[name])
        },
        error => fail({ error }),
      )
    }, [Screen])

    // For the boundary around it.
    if (failure) throw failure.error
    if (Screen) return <Screen {...props} />
    return Waiting && <Waiting />
  }
}
