import { expect, test } from 'vitest'
import { escapeHtmlText, escapeRegExp, safeImageSrc } from './html'

test('text of records stays text in a document and in a search pattern', () => {
  expect(escapeHtmlText(`<b a="1">Tom's & Co</b>`)).toBe('&lt;b a=&quot;1&quot;&gt;Tom&#39;s &amp; Co&lt;/b&gt;')
  expect(escapeHtmlText(null)).toBe('')
  const typed = 'a.*+?^$()|{}[]\\b'
  expect(typed).toMatch(new RegExp(`^${escapeRegExp(typed)}$`))
})

test.each([
  ['HTTPS://cdn.test/logo.png?a=1&b=2', 'HTTPS://cdn.test/logo.png?a=1&amp;b=2'],
  ['data:image/svg+xml;base64,PHN2Zz4=', 'data:image/svg+xml;base64,PHN2Zz4='],
  ['https://cdn.test/"onerror="alert(1)', 'https://cdn.test/&quot;onerror=&quot;alert(1)'],
  ['http://cdn.test/logo.png', ''],
  ['javascript:alert(1)//https://', ''],
  ['data:text/html;base64,PHN2Zz4=', ''],
  [undefined, ''],
])('the image source %s', (value, source) => expect(safeImageSrc(value)).toBe(source))
