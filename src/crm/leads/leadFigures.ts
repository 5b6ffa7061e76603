/*
 * Turns lists of leads into the figures of the sales reports, without reading or changing anything
 * else. leadSummary does the counting; the figures by owner and by source group the leads first
 * and then run it on each group, so a change to it reaches them too. What counts as open, the
 * order of the stages and their weights come from leadRules.
 */
import type { Lead } from '../../foundation/backend/schema'
import { type RankedItem, sumByKey } from '../../foundation/charts/series'
import { groupBy } from '../../foundation/perList'
import { roundCents } from '../../foundation/text/numbers'
import type { LeadStatus } from './leadConstants'
import { isOpenLead, LEAD_STAGE_WEIGHTS, LEAD_STATUSES } from './leadRules'

/** Won leads among those that were decided, in whole percent. */
const winRate = (won: number, lost: number): number => (won ? Math.round((won / (won + lost)) * 100) : 0)

/**
 * Rounds once, after adding. An empty list comes to 0.
 */
const sumOf = (leads: readonly Lead[]): number => roundCents(leads.reduce((sum, { est_value }) => sum + est_value, 0))

/** What the leads come to. */
export function leadSummary(leads: readonly Lead[], today: string) {
  const open = leads.filter(isOpenLead)
  const won = leads.filter(({ status }) => status === 'won')
  const lost = leads.filter(({ status }) => status === 'lost').length
  // The forecast weighs open leads only: 100 and 100 as new and 50 as proposal give 10 + 10 + 30 =
  // 50. Dates are compared as text, and one of today is not overdue yet, though dueLeads already
  // takes it as due.
  return {
    total: leads.length,
    open: open.length,
    won: won.length,
    lost,
    conversion: winRate(won.length, lost),
    pipeline: sumOf(open),
    forecast: roundCents(open.reduce((sum, lead) => sum + lead.est_value * LEAD_STAGE_WEIGHTS[lead.status], 0)),
    wonValue: sumOf(won),
    overdue: open.filter(({ next_follow_up }) => next_follow_up && next_follow_up < today).length,
    noFollowUp: open.filter(({ next_follow_up }) => !next_follow_up).length,
  }
}

/**
 * Goes by the list of stages and not by the leads, so a stage without leads keeps its place with
 * zeros.
 */
export const pipelineByStage = (leads: readonly Lead[]): { stage: LeadStatus; count: number; value: number }[] =>
  LEAD_STATUSES.map(stage => {
    const there = leads.filter(({ status }) => status === stage)
    return { stage, count: there.length, value: sumOf(there) }
  })

/** Why leads were lost, the most frequent reason first. */
export const lossReasonCounts = (leads: readonly Lead[]): RankedItem[] =>
  sumByKey(
    leads.filter(({ status }) => status === 'lost'),
    ({ lost_reason }) => lost_reason || 'other',
    () => 1,
  )

/** What each owner has open, the largest value first. */
export const pipelineByOwner = (leads: readonly Lead[]) =>
  [...groupBy(leads, ({ assigned_to }) => assigned_to || '—')]
    .map(([owner, theirs]) => {
      // Today only matters to the overdue count, which is not taken here. The value is that of
      // open leads; won ones are merely counted.
      const { open, won, pipeline } = leadSummary(theirs, '')
      return { owner, open, won, value: pipeline }
    })
    .sort((a, b) => b.value - a.value)

/** What each source brought, the one with most leads first. */
export const leadSourceStats = (leads: readonly Lead[]) =>
  [...groupBy(leads, ({ source }) => source || 'other')]
    .map(([source, theirs]) => {
      // Here the value is what was won, unlike that of an owner. The rate leaves open leads out.
      const { total, won, lost, wonValue, conversion } = leadSummary(theirs, '')
      return { source, leads: total, won, lost, value: wonValue, rate: conversion }
    })
    .sort((a, b) => b.leads - a.leads)
