import { type ComponentType, type ReactNode, useLayoutEffect, useState } from 'react'
import { ScreenLoading } from './ScreenLoading'

export interface LazyScreen<Props extends object> {
  (props: Props): ReactNode
  ahead(): void
}

/**
 * A screen whose code is fetched when it is first shown. `Waiting` stands there until then, `null` for nothing.
 * It does without `lazy`, because React holds back what follows a Suspense placeholder for 300 ms. Whoever knows that it
 * comes soon fetches it `ahead`, and then it shows at once.
 */
export function lazyScreen<Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
  Waiting: ComponentType | null = ScreenLoading,
): LazyScreen<Props> {
  let loaded: ComponentType<Props> | undefined
  async function fetchCode() {
    const code = await load()
    loaded = code[name]
    return loaded
  }

  function Screen(props: Props) {
    const [Loaded, show] = useState(() => loaded)
    const [failure, fail] = useState<{ error: unknown }>()

    useLayoutEffect(() => {
      if (Loaded) return
      fetchCode().then(
        code => show(() => code),
        error => fail({ error }),
      )
    }, [Loaded])

    // For the boundary around it.
    if (failure) throw failure.error
    if (Loaded) return <Loaded {...props} />
    return Waiting && <Waiting />
  }

  // Whether that failed is told when it is shown.
  return Object.assign(Screen, { ahead: () => void (loaded ?? fetchCode().catch(() => {})) })
}
