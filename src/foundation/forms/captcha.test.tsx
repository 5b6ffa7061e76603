import { act, render, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'

/** Stands in for the service's script: solves a challenge when told to. */
function serviceWith(challenges: Map<string, { callback: (token: string) => void; 'error-callback': () => void }>) {
  let made = 0
  return {
    render: (_box: HTMLElement, options: Parameters<NonNullable<Window['turnstile']>['render']>[1]) => {
      const id = `challenge ${++made}`
      challenges.set(id, options)
      return id
    },
    remove: (id: string) => void challenges.delete(id),
  }
}

const scripts = () => [...document.head.querySelectorAll('script')]
const settle = (event: 'load' | 'error') => act(async () => void scripts()[0].dispatchEvent(new Event(event)))

beforeEach(() => {
  vi.resetModules()
  for (const script of scripts()) script.remove()
  delete window.turnstile
})

type Kit = typeof import('./captcha')
let captcha: ReturnType<Kit['useCaptchaToken']>

function Form({ useCaptchaToken }: Pick<Kit, 'useCaptchaToken'>) {
  captcha = useCaptchaToken()
  return captcha.widget
}

/** The kit of a build with this site key. */
function kitWith(siteKey: string): Promise<Kit> {
  vi.stubEnv('VITE_CAPTCHA_SITE_KEY', siteKey)
  return import('./captcha')
}

test('without a site key forms are ready at once and nothing is loaded', async () => {
  const kit = await kitWith('  ')
  render(<Form {...kit} />)
  expect(captcha).toMatchObject({ enabled: false, ready: true, opts: {} })
  expect(screen.queryByTestId('captcha-widget')).toBeNull()
  expect(scripts()).toEqual([])
})

test('a token serves one call, and an error takes it away', async () => {
  const challenges = new Map()
  const kit = await kitWith('site key')
  render(<Form {...kit} />)
  render(<Form {...kit} />)
  expect(scripts()).toHaveLength(1)
  expect(captcha.ready).toBe(false)

  window.turnstile = serviceWith(challenges)
  await settle('load')
  expect(challenges.size).toBe(2)
  const latest = () => [...challenges.values()].at(-1)
  act(() => latest().callback('solved'))
  expect(captcha).toMatchObject({ ready: true, opts: { captchaToken: 'solved' } })

  await act(async () => captcha.reset())
  expect(captcha.ready).toBe(false)
  expect([...challenges.keys()]).toEqual(['challenge 1', 'challenge 3'])

  act(() => latest().callback('again'))
  act(() => latest()['error-callback']())
  expect(captcha).toMatchObject({ ready: false, failed: true })
  act(() => latest().callback('solved at last'))
  expect(captcha).toMatchObject({ ready: true, failed: false })
})

test('a script that failed to load is asked for again by the next challenge', async () => {
  const kit = await kitWith('site key')
  render(<Form {...kit} />)
  await settle('error')
  expect(captcha).toMatchObject({ ready: false, failed: true })
  expect(scripts()).toEqual([])
  await act(async () => captcha.reset())
  expect(scripts()).toHaveLength(1)
})
