/*
 * Checks that the guide quotes the app's own wording. One set gathers the shared dictionary
 * tables, the tables exported by the text modules and the tab names; the test then pulls the
 * quoted names out of the guide's instructions and looks each up in that set. Both languages share
 * the one set, so a name counts as found whichever language it was written for.
 */
import { expect, test } from 'vitest'
import { ALL_TABS } from '../../../foundation/access/tabs'
import { TEXT_TABLES } from '../../../foundation/text/dictionary'
import type { ModuleTexts } from '../../../foundation/text/moduleTexts'
import { GUIDE_DEPARTMENTS } from '../departments'
import { GUIDE_FAQ, GUIDE_QUICK_START } from './firstSteps'

/**
 * The eager option gives the loaded modules themselves instead of functions that import them
 * later, which lets the set below be built at once, without awaiting. A new text module is picked
 * up by itself as long as its file name ends in texts.ts or Texts.ts. Partial is there because
 * such a file may also export things without a table; those add nothing to the set.
 */
const modules = import.meta.glob<Record<string, Partial<ModuleTexts<string>>>>('/src/**/*[tT]exts.ts', { eager: true })

/** All that screens say, in either language. */
const said = new Set([
  ...[
    ...Object.values(TEXT_TABLES),
    ...Object.values(modules).flatMap(module => Object.values(module).map(({ table }) => table ?? {})),
  ].flatMap(table => Object.values(table).flat()),
  ...ALL_TABS.flatMap(({ ar, en }) => [ar, en]),
])

test('what the guide quotes stands on the screens word for word', () => {
  // Steps, tips, quick-start texts and answers are searched. Titles, questions and the about
  // paragraphs are not, so a screen name quoted there is not compared with anything.
  const lines = [
    ...GUIDE_DEPARTMENTS.flatMap(({ steps, tips }) => [...steps, ...tips]),
    ...GUIDE_QUICK_START.map(({ text }) => text),
    ...GUIDE_FAQ.map(({ a }) => a),
  ]
  // Each language has its own quote marks, and the lazy match stops at the first closing one, so
  // two names in a sentence stay two matches. Quick-start step 5 quotes three screens in each
  // language and gives six. Text outside the marks is ignored: “New request” (+) yields New
  // request.
  const quoted = lines.flatMap(({ ar, en }) => [...ar.matchAll(/«(.+?)»/g), ...en.matchAll(/“(.+?)”/g)])
  // An empty list would pass the next check without comparing anything. Needing at least 101
  // matches makes the test fail if the quote marks change or the guide texts stop arriving.
  expect(quoted.length).toBeGreaterThan(100)
  // Element 1 of a match is the name without its marks. The comparison is exact, including
  // capitals, spaces and brackets, as in Journal (double-entry). Comparing the leftovers with an
  // empty list makes a failure print the names that were not found.
  expect(quoted.map(([, name]) => name).filter(name => !said.has(name))).toEqual([])
})
