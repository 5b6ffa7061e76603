/*
 * Runs one microphone recording at a time and hands over the sound with its length. `start` asks
 * for the microphone and sets up a recorder with its timer; the button, the timer and the
 * unmounting all end it through `stop`. What follows is done in `onstop` alone: it frees the
 * microphone, resets the state and calls `onCaptured`. Refs hold what has to outlast a render, and
 * the `recording` store tells the rest of the app that it is on.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import { createStore } from '../../foundation/store'
import { AUDIO_FORMATS } from './recordings'

const MAX_RECORDING_SECONDS = 600
const TICK_MS = 500

/** For whatever would cut off somebody who speaks. */
export const recording = createStore({ isOn: false })

export interface Captured {
  blob: Blob
  seconds: number
}

/**
 * Records until it is stopped, the time is up, or the screen closes. `onCaptured` gets what was said in each case, also
 * after the screen is gone.
 */
export function useRecorder(onCaptured: (captured: Captured) => void) {
  /** Null while nothing is recorded. */
  const [seconds, setSeconds] = useState<number | null>(null)
  const recorder = useRef<MediaRecorder | null>(null)
  const isStarting = useRef(false)
  const isClosed = useRef(false)
  // `onstop` is made when recording starts, but through this ref it calls the callback of the
  // latest render.
  const captured = useRef(onCaptured)
  captured.current = onCaptured

  const stop = useCallback(() => {
    if (recorder.current?.state === 'recording') recorder.current.stop()
  }, [])

  /** Gives why it can't. */
  const start = useCallback(async (): Promise<string | null> => {
    if (!navigator.mediaDevices || !('MediaRecorder' in window)) return 'التسجيل الصوتي غير مدعوم على هذا الجهاز.'
    // While the permission question is open there is no recorder yet, so `isStarting` has to hold
    // off a second tap.
    if (isStarting.current || recorder.current?.state === 'recording') return null
    isStarting.current = true
    try {
      const microphone = await navigator.mediaDevices.getUserMedia({ audio: true })
      const release = () => {
        for (const track of microphone.getTracks()) track.stop()
      }
      // The screen may close while the question is open. Without this the microphone would stay on
      // with nobody to stop it.
      if (isClosed.current) {
        release()
        return null
      }
      record(microphone, release)
      return null
    } catch {
      return 'لم يُسمح باستخدام الميكروفون. فعّله من إعدادات التطبيق في الهاتف ثم أعد المحاولة.'
    } finally {
      isStarting.current = false
    }

    function record(microphone: MediaStream, release: () => void) {
      // Undefined when none is known; the recorder then picks its own format.
      const mimeType = AUDIO_FORMATS.find(format => MediaRecorder.isTypeSupported(format))
      const made = new MediaRecorder(microphone, { mimeType })
      const pieces: Blob[] = []
      const since = Date.now()
      const elapsed = () => Math.round((Date.now() - since) / 1000)
      const timer = setInterval(() => {
        setSeconds(elapsed())
        if (elapsed() >= MAX_RECORDING_SECONDS) stop()
      }, TICK_MS)
      made.ondataavailable = ({ data }) => {
        if (data.size > 0) pieces.push(data)
      }
      made.onstop = () => {
        clearInterval(timer)
        release()
        recording.set({ isOn: false })
        setSeconds(null)
        const type = made.mimeType || mimeType || 'audio/webm'
        // At least 1, so that a memo of 0.3 seconds doesn't show as 0:00.
        captured.current({ blob: new Blob(pieces, { type }), seconds: Math.max(1, elapsed()) })
      }
      recorder.current = made
      made.start()
      recording.set({ isOn: true })
      setSeconds(0)
    }
  }, [stop])

  useEffect(() => {
    // Set again on each mount, because React's strict mode runs the cleanup once and then the
    // effect again.
    isClosed.current = false
    return () => {
      isClosed.current = true
      stop()
    }
  }, [stop])

  return { seconds, start, stop }
}
