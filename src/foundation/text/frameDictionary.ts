import { KIT_TEXTS } from './dictionaries/kit'
import { SHELL_TEXTS } from './dictionaries/shell'
import { dictionaryOf } from './lookup'

/** What the sign-in page and the frame with its home say. `dictionary.ts` adds the rest, and comes with the first module. */
export const FRAME_DICTIONARY = dictionaryOf({ ...SHELL_TEXTS, ...KIT_TEXTS })
