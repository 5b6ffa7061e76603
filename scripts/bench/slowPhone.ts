/*
 * Measures how long the list of invoices takes to appear in a throttled browser, once straight
 * from the local service and once through a proxy that speaks HTTP/2. The proxy encrypts with a
 * certificate made on the spot and passes each request on to the same service, so the two figures
 * differ by the protocol and the way through the proxy.
 */
import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { request as ask } from 'node:http'
import { createSecureServer, type Http2Server } from 'node:http2'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser } from 'playwright-core'
import { login } from './company/companyOfYears'
import { openCompanyApp } from './company/openCompany'
import type { Report } from './report'

/** 1.6 Mbit/s, and 300 ms until anything comes. */
const SLOW_LINE = { offline: false, latency: 300, downloadThroughput: 200_000, uploadThroughput: 94_000 }
const SLOWER_PROCESSOR = 4

/** The first list that somebody opens on a cheap phone with a weak line, by both ways to fetch its files. */
export default async function slowPhone(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  // Only the browser of this page is used from here on; firstList opens contexts of its own in it.
  const browser = (await app.open()).context().browser()!
  const proxy = await http2Proxy(app.backend.url)
  for (const [name, url, target] of [
    ['HTTP/1.1', app.backend.url, 'within 4 s'],
    ['HTTP/2', `https://127.0.0.1:${(proxy.address() as AddressInfo).port}`, 'within 3 s'],
  ]) {
    const { seconds, files } = await firstList(browser, url)
    report(`First list on a slow phone by ${name}`, `${seconds.toFixed(1)} s in ${files} files`, target)
  }
  proxy.close()
  await app.close()
}

/**
 * Uses a new context, without cookies or cached files of the way before, and signs in at full
 * speed. Only the click on the invoices and what it loads are measured.
 */
async function firstList(browser: Browser, url: string): Promise<{ seconds: number; files: number }> {
  const context = await browser.newContext({ viewport: { width: 390, height: 800 }, ignoreHTTPSErrors: true })
  const page = await context.newPage()
  await page.goto(url)
  await page.getByTestId('signin-email').fill(login.email)
  await page.getByTestId('signin-password').fill(login.password)
  await page.getByTestId('signin-submit').click()
  await page.locator('[data-testid=executive-strip][aria-busy=false]').waitFor()
  // Files still under way would else be fetched over the slow line and delay the list.
  await page.waitForLoadState('networkidle')
  await page.getByTestId('mobile-menu-btn').click()
  await page.getByTestId('sidebar-section-navgrp_sales').click()

  const device = await context.newCDPSession(page)
  // The rates are bytes a second: 200,000 * 8 bits are the 1.6 Mbit/s.
  await device.send('Network.emulateNetworkConditions', SLOW_LINE)
  await device.send('Emulation.setCPUThrottlingRate', { rate: SLOWER_PROCESSOR })
  let files = 0
  page.on('request', request => {
    if (request.url().endsWith('.js')) files++
  })
  const started = performance.now()
  await page.getByTestId('sidebar-leaf-invoices').click()
  await page.locator('[data-testid^=inv-list-row-]').first().waitFor()
  const seconds = (performance.now() - started) / 1000
  await context.close()
  return { seconds, files }
}

/** Hosts speak HTTP/2 to browsers, the local service doesn't. */
async function http2Proxy(target: string): Promise<Http2Server> {
  const folder = await mkdtemp(join(tmpdir(), 'certificate-'))
  const [key, cert] = ['key.pem', 'cert.pem'].map(file => join(folder, file))
  // Needs openssl on the machine. With -nodes the key has no passphrase, so the server can read it
  // as it is.
  execFileSync(
    'openssl',
    [
      'req',
      '-x509',
      '-newkey',
      'rsa:2048',
      '-nodes',
      '-days',
      '1',
      '-subj',
      '/CN=127.0.0.1',
      '-keyout',
      key,
      '-out',
      cert,
    ],
    { stdio: 'ignore' },
  )
  const server = createSecureServer({ key: readFileSync(key), cert: readFileSync(cert) }, (asked, answer) => {
    // HTTP/2 has names such as :path that HTTP/1.1 doesn't know, and forbids connection headers,
    // so both kinds are dropped in either direction.
    const plain = (headers: object) =>
      Object.fromEntries(
        Object.entries(headers).filter(([name]) => !/^:|^(connection|keep-alive|transfer-encoding)$/.test(name)),
      )
    const { method, url, headers } = asked
    const passed = ask(new URL(url, target), { method, headers: plain(headers) }, got => {
      answer.writeHead(got.statusCode!, plain(got.headers))
      got.pipe(answer)
    })
    passed.on('error', () => answer.stream.close())
    asked.pipe(passed)
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  // The server has read both files by now, so the folder can go.
  await rm(folder, { recursive: true })
  return server
}
