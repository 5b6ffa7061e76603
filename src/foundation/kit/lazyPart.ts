import { type ComponentType, lazy } from 'react'

/** A piece of the page whose code is fetched when it is first shown. */
export const lazyPart = <Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
) => lazy(async () => ({ default: (await load())[name] }))
