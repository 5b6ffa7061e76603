import { test } from 'vitest'
import { walkLists } from './walkLists'

test(
  'every list reads well in English, with its figures whole and its first record high up',
  () => walkLists('en'),
  600_000,
)
