/*
 * Lists the services a new meeting can choose from and gives each provider its shown name.
 */
import type { Meeting } from '../../foundation/backend/schema'
import type { TextKey } from '../../foundation/text/dictionary'

export type MeetingProvider = NonNullable<Meeting['provider']>

/**
 * Has no 'manual', whose name is translated and so handled before the lookup.
 */
const NAMES = { jitsi: 'Jitsi Meet', meet: 'Google Meet', zoom: 'Zoom' }

/** Those whose links are accepted. Older meetings can have another. */
export const MEETING_PROVIDERS: MeetingProvider[] = ['jitsi', 'meet', 'zoom']

export const providerName = (provider: MeetingProvider, t: (key: TextKey) => string): string =>
  provider === 'manual' ? t('mt_other_link') : NAMES[provider]
