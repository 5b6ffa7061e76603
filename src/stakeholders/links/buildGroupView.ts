/*
 * Joins the figures that came from several companies into one view of the group. The links to
 * count are chosen first, then each gets its company totals and its partners, and those partners
 * are regrouped by name into persons across companies. The sums build on each other: a person's
 * come from his partner rows, the group's from the companies. groupCsv turns the persons back into
 * one line for each partner row.
 */
import type { HoldingLink, MirrorPerson } from '../../foundation/backend/schema'
import { quotedField } from '../../foundation/lists/table/cellText'
import { groupBy } from '../../foundation/perList'
import { sumMoney } from '../../foundation/tax/invoiceMaths'
import { num } from '../../foundation/text/numbers'
import { textOrder } from '../../foundation/text/order'
import type { GroupSums } from '../jsonColumns'
import { shareAsOf } from '../shares'

/** What one partner has in one company. */
export interface GroupPartner {
  link_id: string
  company: string
  src_party_id: string
  person: string
  ownership: number
  profitPct: number
  profitShare: number
  /**
   * Stored with the sign turned round, so money taken out reads as a positive amount here while it
   * still lowers the balance.
   */
  withdrawals: number
  contributions: number
  loans: number
  /** Above 0 the company owes it to him. */
  balance: number
}

/**
 * Names the summed fields and gives the type its keys. The percentages are left out, since shares
 * in different companies don't add up.
 */
const PERSON_SUMS = ['profitShare', 'withdrawals', 'contributions', 'loans', 'balance'] as const
type PersonTotals = Record<(typeof PERSON_SUMS)[number], number>

export interface GroupPerson {
  key: string
  name: string
  rows: GroupPartner[]
  totals: PersonTotals
}

const COMPANY_SUMS = ['revenue', 'expenses', 'profit', 'loss'] as const
type CompanyTotals = Record<(typeof COMPANY_SUMS)[number], number>

export interface GroupCompany {
  link: HoldingLink
  name: string
  /**
   * Empty when the link has no push.
   */
  lastPush: string
  source: 'auto' | 'manual'
  totals: CompanyTotals
  partners: GroupPartner[]
}

/**
 * Adds up each named field over the rows on its own and returns them under the same names.
 */
function sumUp<Key extends string>(rows: readonly Record<Key, number>[], keys: readonly Key[]): Record<Key, number> {
  const sums = keys.map(key => [key, sumMoney(rows, row => row[key])])
  return Object.fromEntries(sums)
}

/** Two ways to write a name that differ in case or spaces alone are one person. */
const personKey = (name: string): string => name.trim().replace(/\s+/g, ' ').toLowerCase()

/** The links that have copies. One that was revoked gives way to a later one with the same company, or it counts twice. */
const countedLinks = (links: readonly HoldingLink[]): HoldingLink[] =>
  links.filter(
    link =>
      ['active', 'suspended'].includes(link.status) ||
      (link.status === 'revoked' &&
        !links.some(
          other =>
            other.sub_tenant === link.sub_tenant &&
            (['active', 'suspended'].includes(other.status) ||
              (other.status === 'revoked' && other.created_at > link.created_at)),
        )),
  )

type NamedParty = Pick<MirrorPerson, 'link_id' | 'src_party_id' | 'person_name'>

/** The group out of what came from its companies: each company, each person in all of them, and their sums. */
export function buildGroupView(
  sums: GroupSums,
  links: readonly HoldingLink[],
  people: readonly NamedParty[],
  today = '9999',
) {
  const partnersOf = ({ id: link_id, sub_name: company }: HoldingLink): GroupPartner[] => {
    const own = <Row extends { link_id: string }>(rows: readonly Row[]) => rows.filter(row => row.link_id === link_id)
    const [parties, accounts, shares] = [own(sums.parties), own(sums.accounts), own(sums.shares)]
    // A partner may appear in the parties, the accounts or the shares alone. Joining the ids of
    // all three keeps him in the view, and the set keeps him there once.
    const known = new Set([
      ...parties.map(({ src_id }) => src_id),
      ...[...accounts, ...shares].map(row => row.party_id),
    ])
    return [...known]
      .map((src_party_id): GroupPartner => {
        const share = shareAsOf(shares, src_party_id, today)
        const lines = accounts.filter(({ party_id }) => party_id === src_party_id)
        // Takes the first line of a kind, while the balance adds up all the lines. With a
        // profit_share of 100 and a withdrawal of -30, withdrawals is 30 and the balance 70.
        // Subtracting from 0 avoids the -0 that a plain minus gives for zero.
        const of = (kind: string) => num(lines.find(line => line.kind === kind)?.amount)
        // A name given in people wins over the one the company sent, and the id is the last
        // resort. An empty name counts as missing.
        const label = people.find(one => one.link_id === link_id && one.src_party_id === src_party_id)?.person_name
        return {
          link_id,
          company,
          src_party_id,
          person: label || parties.find(({ src_id }) => src_id === src_party_id)?.name || src_party_id,
          ownership: num(share?.ownership_pct),
          profitPct: num(share?.profit_pct),
          profitShare: of('profit_share'),
          withdrawals: 0 - of('withdrawal'),
          contributions: of('contribution'),
          loans: of('loan'),
          balance: sumUp(lines, ['amount']).amount,
        }
      })
      .sort((a, b) => b.ownership - a.ownership)
  }

  // Of two revoked links with the same company, only the later is counted; once an active or
  // suspended one exists, neither is.
  const companies = countedLinks(links).map((link): GroupCompany => {
    const push = sums.pushes.find(({ link_id }) => link_id === link.id)
    // A link can have several periods, and the company's totals add them up.
    const periods = sums.periods.filter(({ link_id }) => link_id === link.id)
    return {
      link,
      name: link.sub_name,
      lastPush: push?.last_push ?? '',
      source: push?.manual ? 'manual' : 'auto',
      totals: sumUp(periods, COMPANY_SUMS),
      partners: partnersOf(link),
    }
  })

  const partners = companies.flatMap(company => company.partners)
  // 'Partner A' and 'partner  a' share a key and become one person, even across companies. The
  // name shown is the spelling in the first row, and a group has at least one row, so rows[0]
  // exists.
  const persons = [...groupBy(partners, ({ person }) => personKey(person))]
    .map(([key, rows]): GroupPerson => ({ key, rows, name: rows[0].person, totals: sumUp(rows, PERSON_SUMS) }))
    .sort((a, b) => textOrder.compare(a.name, b.name))

  return {
    companies,
    persons,
    totals: sumUp(
      companies.map(company => company.totals),
      COMPANY_SUMS,
    ),
  }
}

/** A line for each partner in each company, as spreadsheets read it. */
export function groupCsv(persons: readonly GroupPerson[], heads: readonly string[]): string {
  // The heads must follow this order: person, company, ownership, profit percentage, profit share,
  // withdrawals, balance. Contributions and loans aren't written.
  const lines = persons.flatMap(({ name, rows }) =>
    rows.map(row => [
      ...[name, row.company, row.ownership, row.profitPct, row.profitShare, row.withdrawals],
      row.balance,
    ]),
  )
  // The leading mark tells spreadsheets that the text is UTF-8; without it, Arabic names can come
  // out garbled.
  return `\ufeff${[heads, ...lines].map(line => line.map(value => quotedField(String(value))).join(',')).join('\n')}`
}
