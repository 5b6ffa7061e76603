import { expect, test } from 'vitest'
import { lastTyped } from './lastTyped'

test('of what is typed while the server looks only the last text is looked for, once, also after a failure', async () => {
  const asked: string[] = []
  let fail = (_: Error) => {}
  const search = lastTyped((text: string) => {
    asked.push(text)
    return text === '6' ? new Promise<string[]>((_, refuse) => (fail = refuse)) : Promise.resolve([`item ${text}`])
  })
  const first = search('6')
  await Promise.resolve()
  const later = ['62', '628', '628'].map(search)
  fail(new Error('no connection'))
  await expect(first).rejects.toThrow('no connection')
  expect(await Promise.all(later)).toEqual([[], ['item 628'], ['item 628']])
  expect(asked).toEqual(['6', '628'])

  // What was answered can have changed since.
  await search('628')
  expect(asked).toEqual(['6', '628', '628'])
})
