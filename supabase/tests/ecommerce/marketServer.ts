import { once } from 'node:events'
import { copyFile, mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export type Play = (response: ServerResponse, symbol: string) => unknown

export const answer =
  (body: unknown): Play =>
  response =>
    response.end(JSON.stringify(body))

/** Plays the providers of metal prices and exchange rates, and a folder of functions that ask them and nobody else. */
export async function playMarket() {
  const market = {
    /** Dollars for an ounce of gold; silver costs an eightieth. */
    ounce: 2000,
    /** What the providers were asked for. */
    asked: [] as string[],
    /** How the provider of metal prices answers, in place of the price. */
    metals: null as Play | null,
  }
  const usual: Play = (response, symbol) =>
    answer(
      symbol === 'USD'
        ? { result: 'success', base_code: 'USD', rates: { USD: 1, SAR: 3.75, EUR: 0.92 } }
        : { symbol, currency: 'USD', price: symbol === 'XAU' ? market.ounce : market.ounce / 80 },
    )(response, symbol)
  const server = createServer((request, response) => {
    const symbol = request.url?.split('/').at(-1) ?? ''
    market.asked.push(symbol)
    const play = (symbol !== 'USD' && market.metals) || usual
    play(response, symbol)
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')

  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const settingsDir = await mkdtemp(join(tmpdir(), 'market-'))
  const functionsDir = join(settingsDir, 'functions')
  const deployed = join(import.meta.dirname, '..', '..')
  await mkdir(functionsDir)
  await copyFile(join(deployed, 'config.toml'), join(settingsDir, 'config.toml'))
  await symlink(join(deployed, 'functions', 'market-rates'), join(functionsDir, 'market-rates'))
  await writeFile(
    join(functionsDir, '.env'),
    `MARKET_METALS_URL=${address}/price\nMARKET_CURRENCIES_URL=${address}/latest/USD\nMARKET_TIME_LIMIT_MS=2000\n`,
  )
  return Object.assign(market, {
    functionsDir,
    usual,
    async close() {
      server.closeAllConnections()
      server.close()
      await rm(settingsDir, { recursive: true })
    },
  })
}
