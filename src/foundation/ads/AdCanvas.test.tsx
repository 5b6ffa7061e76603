import { act, fireEvent, render, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { AdCanvas } from './AdCanvas'
import { detectLogoZoom } from './imageZoom'

vi.mock('./imageZoom', () => ({ detectLogoZoom: vi.fn() }))
beforeEach(() => document.head.replaceChildren())

const text = { t: 'text', id: 'offer', ar: 'عرض', w: 60 }

test('a click on any element follows the ad', () => {
  const onClick = vi.fn()
  render(<AdCanvas design={{ els: [text] }} lang="en" onClick={onClick} />)
  fireEvent.click(screen.getByText('عرض'))
  expect(onClick).toHaveBeenCalledOnce()
})

test('an ad that only shows a picture still has a name to press', () => {
  render(<AdCanvas design={{ els: [{ t: 'sticker3d' }] }} lang="en" onClick={() => {}} />)
  expect(screen.getByRole('button', { name: 'Advertisement' })).toBeTruthy()
})

test.each([
  ['pill', { width: 'max-content', maxWidth: '60cqw' }],
  ['circle', { width: '60cqw', maxWidth: '' }],
])('a text on a %s takes its width from the right place', (shape, style) => {
  const { container } = render(<AdCanvas design={{ els: [{ ...text, shape }] }} />)
  expect(container.querySelector<HTMLElement>('[data-el-id=offer]')!.style).toMatchObject(style)
})

test('a percentage in Arabic keeps its sign behind the number', () => {
  render(<AdCanvas design={{ els: [{ ...text, ar: 'خصم 20%' }] }} lang="ar" />)
  expect(screen.getByText('20%').dir).toBe('ltr')
})

test('elements can be taken hold of only while they are edited', () => {
  const onDown = vi.fn()
  const { rerender } = render(<AdCanvas design={{ els: [text] }} onDown={onDown} />)
  fireEvent.pointerDown(screen.getByText('عرض'))
  expect(onDown).not.toHaveBeenCalled()
  rerender(<AdCanvas design={{ els: [text] }} onDown={onDown} editable />)
  fireEvent.pointerDown(screen.getByTestId('el-offer'))
  expect(onDown.mock.calls[0][1]).toMatchObject(text)
})

test('asks for each web font once, and for none that devices have', () => {
  const fonts = (...keys: string[]) => ({ els: keys.map(font => ({ ...text, id: font, font })) })
  render(<AdCanvas design={fonts('lalezar', 'system')} />)
  render(<AdCanvas design={fonts('lalezar', 'reem')} />)
  const links = [...document.head.querySelectorAll('link')]
  expect(links.map(link => link.id)).toEqual(['adfont-lalezar', 'adfont-reem'])
  expect(links[1].href).toMatch(/css2\?family=Reem\+Kufi:wght@400;700&display=swap$/)
})

test('pictures of one address wait for one detection, and all show what it found', async () => {
  let found: (zoom: number) => void = () => {}
  vi.mocked(detectLogoZoom).mockReturnValue(
    new Promise(resolve => {
      found = resolve
    }),
  )
  const src = 'https://cdn.example/logo.png'
  const design = {
    bg: { kind: 'image', src },
    els: [
      { t: 'image', src },
      { t: 'image', src, zoom: 1.1 },
    ],
  }
  const { container } = render(<AdCanvas design={design} />)
  await act(async () => found(1.26))
  expect(detectLogoZoom).toHaveBeenCalledOnce()
  expect([...container.querySelectorAll('img')].map(image => image.style.scale)).toEqual(['1.26', '1.26', '1.1'])
})
