/** What a call brought along, or why it can't be taken. */
export type ReadJson = { body: unknown; fault?: undefined } | { body?: undefined; fault: JsonFault }
type JsonFault = 'payload_too_large' | 'bad_request'

/** No form nests deeper, and neither JSON.stringify nor the database takes any depth. */
const MOST_LEVELS = 32

/** The JSON of a request, of which no more is read than shows that it is too long: not every sender says its length. */
export async function readJson(request: Request, longest = 100_000): Promise<ReadJson> {
  let text = ''
  const reader = request.body?.pipeThrough(new TextDecoderStream()).getReader()
  for (let read = await reader?.read(); read && !read.done; read = await reader?.read()) {
    text += read.value
    if (text.length > longest) {
      await reader?.cancel()
      return { fault: 'payload_too_large' }
    }
  }
  return parseJson(text)
}

export function parseJson(text: string): ReadJson {
  try {
    const body: unknown = JSON.parse(text)
    return isWithin(body, MOST_LEVELS) ? { body } : { fault: 'bad_request' }
  } catch {
    return { fault: 'bad_request' }
  }
}

const isWithin = (value: unknown, levels: number): boolean =>
  !(value instanceof Object) || (levels > 0 && Object.values(value).every(inner => isWithin(inner, levels - 1)))
