import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { remember } from '../remember'
import { ACTIVE_STAFF_KEY, tenantContext } from './tenantContext'
import { useFigures } from './useFigures'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('figures that failed come with the next try, stay when a later one fails, and are of one company', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  let answer = () => Response.json({ message: 'refused' }, { status: 400 })
  vi.stubGlobal('fetch', async () => answer())
  tenantContext.set({ id: 'tenant-a', scoped: true })
  const { result } = renderHook(() => useFigures('home_figures', {}))
  expect(result.current).toMatchObject({ figures: null, failed: false })
  await waitFor(() => expect(result.current).toMatchObject({ figures: null, failed: true }))

  answer = () => Response.json({ headcount: 3 })
  await act(() => result.current.retry())
  expect(result.current).toMatchObject({ figures: { headcount: 3 }, failed: false })

  answer = () => Response.json({ message: 'refused' }, { status: 400 })
  await act(() => result.current.retry())
  expect(result.current).toMatchObject({ figures: { headcount: 3 }, failed: true })

  act(() => tenantContext.set({ id: 'tenant-b' }))
  expect(result.current.figures).toBeNull()
})

test('at a shared screen nobody sees the answers of who worked there before', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ headcount: 3 }))
  tenantContext.set({ id: 'tenant-d', scoped: true })
  const before = renderHook(() => useFigures('home_figures', {}))
  await waitFor(() => expect(before.result.current.figures).toEqual({ headcount: 3 }))
  before.unmount()
  remember(ACTIVE_STAFF_KEY, 'sara', 'tab')
  expect(renderHook(() => useFigures('home_figures', {})).result.current.figures).toBeNull()
})

test('without a question nothing is asked', async () => {
  const fetched = vi.fn(async () => Response.json({ headcount: 3 }))
  vi.stubGlobal('fetch', fetched)
  tenantContext.set({ id: 'tenant-c', scoped: true })
  const { result, rerender } = renderHook(asks => useFigures('home_figures', asks ? {} : null), { initialProps: false })
  await act(async () => {})
  expect(fetched).not.toHaveBeenCalled()
  rerender(true)
  await waitFor(() => expect(result.current.figures).toEqual({ headcount: 3 }))
})
