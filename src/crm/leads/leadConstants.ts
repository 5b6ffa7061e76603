/*
 * Gives the codes stored on leads and follow-ups, and the outcomes that the rules work out, their
 * Arabic and English wording, with a tone where a state is shown. The tables are typed by the
 * schema's unions or by those of the rules, so a code added there fails to compile in a Record
 * until it is worded here. All of them leave through the one object at the end. The rules are
 * imported for their types alone, which matters because leadRules takes LeadStatus from here.
 */
import type { FollowUp, Lead } from '../../foundation/backend/schema'
import { CANCELLED_F } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Bilingual } from '../../foundation/text/language'
import type { FollowUpFault, FollowUpState } from './followUps'
import type { LeadFault, LeadHeat } from './leadRules'

/**
 * A status added to the schema must also be put into LEAD_STATUSES and, if it is an open one, into
 * STAGE_POINTS by hand: the compiler accepts both without it.
 */
export type LeadStatus = Lead['status']

const statuses: StatusTable<LeadStatus> = {
  new: { ar: 'جديد', en: 'New', tone: 'none' },
  contacted: { ar: 'تم التواصل', en: 'Contacted', tone: 'info' },
  qualified: { ar: 'مؤهَّل', en: 'Qualified', tone: 'info' },
  proposal: { ar: 'عرض مُرسل', en: 'Proposal sent', tone: 'warn' },
  won: { ar: 'تم الكسب', en: 'Won', tone: 'good' },
  lost: { ar: 'خسارة', en: 'Lost', tone: 'risk' },
}

/**
 * A lead may have no source. The figures count it under 'other', so that key has to stay.
 */
const sources: Record<NonNullable<Lead['source']>, Bilingual> = {
  referral: { ar: 'توصية عميل', en: 'Referral' },
  website: { ar: 'الموقع الإلكتروني', en: 'Website' },
  social: { ar: 'وسائل التواصل', en: 'Social media' },
  whatsapp: { ar: 'واتساب', en: 'WhatsApp' },
  exhibition: { ar: 'معرض / فعالية', en: 'Exhibition' },
  cold_call: { ar: 'اتصال مباشر', en: 'Cold call' },
  walk_in: { ar: 'زيارة للفرع', en: 'Walk-in' },
  tender: { ar: 'منافسة / مناقصة', en: 'Tender' },
  other: { ar: 'أخرى', en: 'Other' },
}

/**
 * As with the sources, a lost lead without a reason is counted under 'other'.
 */
const lossReasons: Record<NonNullable<Lead['lost_reason']>, Bilingual> = {
  price: { ar: 'السعر', en: 'Price' },
  competitor: { ar: 'اختار منافساً', en: 'Chose a competitor' },
  no_response: { ar: 'لا يوجد رد', en: 'No response' },
  no_budget: { ar: 'لا توجد ميزانية', en: 'No budget' },
  timing: { ar: 'توقيت غير مناسب', en: 'Bad timing' },
  not_fit: { ar: 'غير مناسب لخدماتنا', en: 'Not a fit' },
  other: { ar: 'أخرى', en: 'Other' },
}

const followUpKinds: Record<FollowUp['kind'], Bilingual> = {
  call: { ar: 'اتصال', en: 'Call' },
  visit: { ar: 'زيارة', en: 'Visit' },
  email: { ar: 'بريد', en: 'Email' },
  whatsapp: { ar: 'واتساب', en: 'WhatsApp' },
  meeting: { ar: 'اجتماع', en: 'Meeting' },
  other: { ar: 'أخرى', en: 'Other' },
}

/**
 * The first three split the open follow-ups by due date, the last two are stored statuses as they
 * are.
 */
const followUpStates: StatusTable<FollowUpState> = {
  overdue: { ar: 'متأخرة', en: 'Overdue', tone: 'risk' },
  today: { ar: 'اليوم', en: 'Today', tone: 'warn' },
  upcoming: { ar: 'قادمة', en: 'Upcoming', tone: 'info' },
  done: { ar: 'منجزة', en: 'Done', tone: 'good' },
  cancelled: CANCELLED_F,
}

/**
 * A score from 70 is hot, from 40 warm. Won and lost leads both come out as closed, hence a dash.
 */
const heat: StatusTable<LeadHeat> = {
  hot: { ar: 'ساخن', en: 'Hot', tone: 'risk' },
  warm: { ar: 'دافئ', en: 'Warm', tone: 'warn' },
  cold: { ar: 'بارد', en: 'Cold', tone: 'none' },
  closed: { ar: '—', en: '—', tone: 'none' },
}

/**
 * leadIssues stops at the first fault, so one of these is given at a time.
 */
const leadFaults: Record<LeadFault, Bilingual> = {
  name: { ar: 'أدخل اسم العميل المحتمل', en: 'Enter the lead name' },
  phone: { ar: 'رقم الجوال غير صحيح', en: 'Invalid phone number' },
  email: { ar: 'البريد الإلكتروني غير صحيح', en: 'Invalid email' },
  value: { ar: 'القيمة المتوقعة غير صحيحة', en: 'Invalid expected value' },
  lost_reason: { ar: 'اختر سبب الخسارة', en: 'Choose the loss reason' },
}

const followUpFaults: Record<FollowUpFault, Bilingual> = {
  title: { ar: 'أدخل عنوان المتابعة', en: 'Enter the follow-up title' },
  due: { ar: 'حدّد تاريخ الاستحقاق', en: 'Set the due date' },
}

/** What leads and their follow-ups are called, each list in the order in which it is offered. */
export const CRM_LEAD_CONSTANTS = {
  /** The migration that makes their tables. */
  sqlFile: '20261014800000_crm_leads_followups.sql',
  statuses,
  sources,
  lossReasons,
  followUpKinds,
  followUpStates,
  heat,
  leadFaults,
  followUpFaults,
}
