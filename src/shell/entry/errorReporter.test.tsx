/*
 * Checks the limits of the error reporter, its window listeners and its silence on failure. A
 * mocked rpc records the reports, and a fake clock moves the one-minute window.
 */
import { beforeEach, expect, test, vi } from 'vitest'

const rpc = vi.fn()

/** The reporter remembers for the life of a page, so each test opens a new one. */
let reporter: typeof import('./errorReporter')

beforeEach(async () => {
  // Code is fetched by the real clock.
  vi.useRealTimers()
  rpc.mockReset().mockResolvedValue({ error: null })
  vi.resetModules()
  reporter = await import('./errorReporter')
  // Imported after the reset, so that the spy sits on the same client instance that the new
  // reporter uses.
  const { supabase } = await import('../../foundation/backend/client')
  vi.spyOn(supabase, 'rpc').mockImplementation(rpc)
  vi.useFakeTimers()
})

const sent = () => rpc.mock.calls.map(([, report]) => report)

test('at most five reports leave in a minute, and what was held back can still be told', async () => {
  const report = (message: string) => reporter.reportClientError(message, undefined)
  for (const message of ['1', '2', '3', '4', '5']) expect(await report(message)).toBe(true)
  vi.advanceTimersByTime(59_999)
  expect(await report('6')).toBe(false)
  // The first report is now exactly 60,000 ms old and leaves the window. '6' can go because a
  // refused message isn't remembered as reported.
  vi.advanceTimersByTime(1)
  expect(await report('6')).toBe(true)
  expect(sent().map(({ p_message }) => p_message)).toEqual(['1', '2', '3', '4', '5', '6'])
})

test('the same error is told once, in its first 500 characters', async () => {
  const long = 'x'.repeat(500)
  expect(await reporter.reportClientError(`${long}a`, 'stack')).toBe(true)
  // An hour empties the window, so the refusal below comes from the repeated text: both messages
  // are cut to the same 500 characters.
  vi.advanceTimersByTime(3_600_000)
  expect(await reporter.reportClientError(`${long}b`, 'stack')).toBe(false)
  // The context is part of the key, so the same text counts as new when it comes from a promise.
  expect(await reporter.reportClientError(long, new Error('x').stack, 'promise')).toBe(true)
  expect(rpc).toHaveBeenCalledWith('log_client_error', {
    p_message: long,
    p_stack: 'stack',
    p_url: '/',
    p_context: 'window',
  })
})

test('errors that nobody caught are reported, without one that says nothing', async () => {
  const rejection = (reason: unknown) => Object.assign(new Event('unhandledrejection'), { reason })
  reporter.installErrorReporter()
  reporter.installErrorReporter()
  window.dispatchEvent(new ErrorEvent('error', { message: 'broken' }))
  for (const reason of [new Error('refused'), 'plain text', undefined]) window.dispatchEvent(rejection(reason))
  // No waiting is needed: a report reaches the rpc call before its first await, so the calls are
  // recorded while the events are dispatched.
  expect(sent().map(({ p_message, p_context }) => [p_context, p_message])).toEqual([
    ['window', 'broken'],
    ['promise', 'refused'],
    ['promise', 'plain text'],
  ])
})

test('a failure to report stays silent', async () => {
  // The rejected call must come back as false, not as a rejection that would itself be reported.
  rpc.mockRejectedValue(new Error('offline'))
  expect(await reporter.reportClientError('broken', undefined)).toBe(false)
})
