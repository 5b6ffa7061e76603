import type { ComponentType } from 'react'
import { lazyScreen } from './lazyScreen'

/** What modules share: their texts, and the code that lies in the same file. */
const loadShared = () => import('../../text/dictionary')

/** For whoever reaches for the menu and opens a module soon. Whether it failed is told when he does. */
export const fetchSharedAhead = (): void => void loadShared().catch(() => {})

/** A screen of a module. What it shares with others comes beside the first of them. */
export const moduleScreen = <Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
  Waiting?: ComponentType | null,
) =>
  lazyScreen(
    async () => {
      const [module] = await Promise.all([load(), loadShared()])
      return module
    },
    name,
    Waiting,
  )
