import { expect, test } from 'vitest'
import { startApp } from './app'
import { everyTab, viewsBut } from './everyTab'
import { listFaults } from './listFaults'

/** Dates and codes that are turned or torn. What else a list needs, the full company shows. */
const OF_CODES = /the other way round|torn apart/

test('the Arabic texts of the sample company keep their dates and codes as they are, in every list', async () => {
  const app = await startApp()
  const faults: string[] = []
  let lists = 0
  try {
    const { client } = await app.user('full')
    await client.rpc('demo_seed', { p_activity: 'retail' }).throwOnError()
    const page = await app.open({ lang: 'ar', width: 1440 })
    const tabs = await everyTab(app, page)
    await tabs.open(viewsBut(['guide', 'settings']), async path => {
      lists++
      for (const width of [390, 1440]) {
        await page.setViewportSize({ width, height: 1200 })
        await tabs.settled()
        const found = await page.evaluate(listFaults, Number.POSITIVE_INFINITY)
        faults.push(...found.filter(fault => OF_CODES.test(fault)).map(fault => `${path} at ${width}: ${fault}`))
      }
    })
  } finally {
    await app.close()
  }
  expect(faults).toEqual([])
  expect(lists).toBeGreaterThan(60)
}, 600_000)
