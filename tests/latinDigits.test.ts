import { build } from 'esbuild'
import { expect, test } from 'vitest'
import { launchChromium } from './chromium'

test('digits of an Arabic keyboard enter every field as Latin ones', async () => {
  const { outputFiles } = await build({
    stdin: {
      contents: "import { installLatinDigits } from './src/foundation/text/latinDigits'; installLatinDigits()",
      resolveDir: '.',
    },
    bundle: true,
    write: false,
  })
  const browser = await launchChromium()
  const page = await browser.newPage()
  await page.setContent('<input id="text"><input id="number" type="number"><input id="password" type="password">')
  await page.addScriptTag({ content: outputFiles[0].text })

  await page.locator('#text').pressSequentially('flat ٢')
  await page.keyboard.press('Home')
  await page.keyboard.type('۱-')
  await page.locator('#number').pressSequentially('٣٫٥')
  await page.locator('#password').pressSequentially('سر١')
  // What a phone's keyboard composes arrives whole.
  const phone = await page.context().newCDPSession(page)
  await page.locator('#text').focus()
  await page.keyboard.press('End')
  await phone.send('Input.imeSetComposition', { text: '٤٥', selectionStart: 2, selectionEnd: 2 })
  await phone.send('Input.insertText', { text: '٤٥' })
  await page.keyboard.type('/')

  expect(
    await page.locator('input').evaluateAll(fields => fields.map(field => (field as HTMLInputElement).value)),
  ).toEqual(['1-flat 245/', '3.5', 'سر١'])
  await browser.close()
})
