import type { Column } from './catalogue'
import { RestRefusal } from './restRefusal'

const DEEPEST = 100

/** The objects of a body, and the same as the text of a JSON list: numbers keep every digit on their way. */
export async function readObjects(request: Request): Promise<{ objects: Record<string, unknown>[]; list: string }> {
  const text = (await request.text()) || '{}'
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch {
    throw new RestRefusal(400, 'PGRST102', 'Empty or invalid json')
  }
  const objects = Array.isArray(value) ? value : [value]
  if (!objects.every(isObject)) throw new RestRefusal(400, 'PGRST102', 'An object or a list of objects is needed')
  if (isDeeper(value, DEEPEST)) throw new RestRefusal(400, '54001', 'The JSON is nested too deeply')
  return { objects, list: Array.isArray(value) ? text : `[${text}]` }
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

function isDeeper(value: unknown, levels: number): boolean {
  if (typeof value !== 'object' || value === null) return false
  return levels === 0 || Object.values(value).some(inner => isDeeper(inner, levels - 1))
}

/** The database would store an object's JSON as the text. Whoever sends one there has mixed up two fields. */
export function refuseObjectsInTexts(objects: Record<string, unknown>[], columns: Column[]): void {
  const texts = columns.filter(({ type }) => type === 'text' || type === 'character varying')
  for (const { name } of texts) {
    if (objects.some(object => typeof object[name] === 'object' && object[name] !== null)) {
      throw new RestRefusal(400, '22P02', `invalid input for "${name}": a text is needed`)
    }
  }
}
