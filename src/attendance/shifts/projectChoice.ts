import type { Project } from '../../foundation/backend/schema'
import { findAmong } from '../../foundation/forms/FindInput'

/** A field that finds a project by its name: a company has many over the years. */
export const projectChoice = (projects: readonly Project[]) => ({
  find: findAmong(projects.map(({ id, name }) => ({ value: id, label: name }))),
  nameOf: (chosen: string) => projects.find(({ id }) => id === chosen)?.name,
})
