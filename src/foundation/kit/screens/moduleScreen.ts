import type { ComponentType } from 'react'
import { lazyScreen } from './lazyScreen'

/** A screen of a module. The texts that modules share come beside the first of them. */
export const moduleScreen = <Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
  Waiting?: ComponentType | null,
) =>
  lazyScreen(
    async () => {
      const [module] = await Promise.all([load(), import('../../text/dictionary')])
      return module
    },
    name,
    Waiting,
  )
