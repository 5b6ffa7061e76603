import type { Meeting } from '../../foundation/backend/schema'
import type { TextKey } from '../../foundation/text/dictionary'

export type MeetingProvider = NonNullable<Meeting['provider']>

const NAMES = { jitsi: 'Jitsi Meet', meet: 'Google Meet', zoom: 'Zoom' }

export const MEETING_PROVIDERS: MeetingProvider[] = ['jitsi', 'meet', 'zoom', 'manual']

export const providerName = (provider: MeetingProvider, t: (key: TextKey) => string): string =>
  provider === 'manual' ? t('mt_other_link') : NAMES[provider]
