import { test } from 'vitest'
import { walkLists } from './walkLists'

test(
  'every list reads well in Arabic, with its figures whole and its first record high up',
  () => walkLists('ar'),
  600_000,
)
