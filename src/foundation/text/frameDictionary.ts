import { KIT_TEXTS } from './dictionaries/kit'
import { SHELL_TEXTS } from './dictionaries/shell'
import type { Texts } from './lookup'

/** What the page knows to say: at first what signing in needs. The frame adds its own, and `dictionary.ts` all others. */
export const FRAME_DICTIONARY: Texts = { ...SHELL_TEXTS, ...KIT_TEXTS }

export function addTexts(texts: Texts): void {
  Object.assign(FRAME_DICTIONARY, texts)
}
