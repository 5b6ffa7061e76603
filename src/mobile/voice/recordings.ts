import { keptRecords } from '../keptRecords'

/** A memo that its owner spoke. */
export interface VoiceRecording {
  id: string
  name: string
  /** An ISO text. */
  created: string
  seconds: number
  /** Its type says which format the phone records in. */
  blob: Blob
}

export const {
  list: listRecordings,
  put: putRecording,
  remove: deleteRecording,
  clear: clearRecordings,
} = keptRecords<VoiceRecording>('navo-voice', 'rec')

/** The format that a recorder is asked for: the first that it knows, or its own. */
export const AUDIO_FORMATS = ['audio/webm;codecs=opus', 'audio/webm', 'audio/mp4', 'audio/ogg']

export const audioExtension = (type: string): string =>
  type.includes('mp4') ? 'm4a' : type.includes('ogg') ? 'ogg' : 'webm'

/** "0:07" */
export const durationText = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
