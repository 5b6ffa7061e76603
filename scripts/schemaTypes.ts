/*
 * Asks the Postgres catalogue of a test database what its public schema holds and turns the
 * answers into the TypeScript source of schema.ts. Two queries return plain descriptions;
 * `schemaSource` maps them to text with `rowName`, `scalar` and the shapes named in the
 * jsonColumns.ts files. Those names form a set that is used up on the way, and a leftover stops
 * the run before anything is written. The text is written or compared whole, so the sorting in the
 * queries matters: it keeps the output the same from run to run.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { projectFiles } from './projectFiles'

// Writes the row types of all tables and the types of all procedures, as the migrations make them.
// With --check it writes nothing, and fails when the file doesn't match.

const FOLDER = join(import.meta.dirname, '..', 'src', 'foundation', 'backend')
/**
 * Found from the script's own folder, whereas `projectFiles('src')` below depends on the working
 * directory, which must be the project's root.
 */
const FILE = join(FOLDER, 'schema.ts')

/** Names of rows that don't follow from the table's. */
const ROW_NAMES: Record<string, string> = {
  ads: 'PlacedAd',
  attendance: 'AttendanceRecord',
  audit_log: 'AuditEntry',
  cashbox: 'CashboxMovement',
  clinic_appointments: 'Appointment',
  clinic_doctors: 'Doctor',
  clinic_patients: 'Patient',
  con_certificates: 'ProgressCertificate',
  con_boq_items: 'BoqItem',
  cost_centers: 'CostCentre',
  crm_deals: 'Deal',
  crm_leads: 'Lead',
  crm_tasks: 'FollowUp',
  ecom_listings: 'EcomListing',
  ecom_metal_current: 'EcomMetalPrice',
  ecom_metal_prices: 'EcomFormerMetalPrice',
  ecom_metal_settings: 'EcomMetalSettings',
  ecom_order_fin: 'EcomOrderFin',
  ecom_orders_in: 'EcomOrder',
  ecom_price_requests: 'EcomPriceRequest',
  ecom_store_keys: 'EcomStoreKey',
  ecom_stores: 'EcomStore',
  ecom_sync_log: 'EcomSyncLogEntry',
  employee_assets: 'CustodyItem',
  employee_contracts: 'EmploymentContract',
  employee_offboardings: 'OffboardingCase',
  expenses: 'ExpenseRow',
  hiring_requests: 'Vacancy',
  hr_discipline_settings: 'DisciplineSettings',
  hr_regulation_acks: 'RegulationAck',
  hr_regulation_docs: 'RegulationDoc',
  hr_violation_catalog: 'ScheduleItem',
  hr_violations: 'ViolationRecord',
  inventory: 'InventoryItem',
  inventory_transfers: 'StockTransfer',
  invoices: 'SalesInvoice',
  offer_cards: 'StoredOfferCard',
  payroll: 'PayrollRun',
  platform_partner_ledger: 'PartnerLedgerEntry',
  platform_settings: 'PlatformSettings',
  pos_register_access: 'RegisterAccess',
  purchases: 'PurchaseBill',
  re_installments: 'LeaseInstalment',
  re_leases: 'Lease',
  re_properties: 'RentalProperty',
  re_tenants: 'Renter',
  re_units: 'RentalUnit',
  recurring_invoices: 'RecurringTemplate',
  requests: 'WorkflowRequest',
  sales_quotes: 'Quotation',
  settings: 'CompanySettings',
  stk_assets: 'StakeholderAsset',
  stk_bank_accounts: 'StakeholderBankAccount',
  stk_contracts: 'StakeholderContract',
  stk_documents: 'StakeholderDocument',
  stk_ledger: 'StakeholderMovement',
  stk_link_events: 'LinkEvent',
  stk_links: 'HoldingLink',
  stk_mirror: 'MirrorRow',
  stk_mirror_people: 'MirrorPerson',
  stk_parties: 'Stakeholder',
  stk_periods: 'ProfitPeriod',
  stk_settings: 'StakeholderSettings',
  stk_shares: 'StakeholderShare',
  stock_serials: 'SerialUnit',
  supply_params: 'SupplyParams',
  work_ramadan_periods: 'SeasonalPeriod',
  work_remote_days: 'RemoteDay',
}

/**
 * Without an entry above, the plural ending goes and each part gets a capital: `leave_policies`
 * becomes `LeavePolicy`, `branches` becomes `Branch`. The lookbehind keeps the double s that the
 * first step leaves, so `classes` ends as `Class`.
 */
const rowName = (table: string) =>
  ROW_NAMES[table] ??
  table
    .replace(/(ss|sh|ch)es$/, '$1')
    .replace(/ies$/, 'y')
    .replace(/(?<!s)s$/, '')
    .replace(/(^|_)(\w)/g, (_, __, letter: string) => letter.toUpperCase())

/**
 * The keys are the catalogue's own type names, so an `integer` column is found as `int4`. An array
 * type has an underscore in front, which `scalar` strips: `_int4` gives `number[]`.
 */
const SCALARS: Record<string, string> = {
  bool: 'boolean',
  int2: 'number',
  int4: 'number',
  int8: 'number',
  numeric: 'number',
  float8: 'number',
  json: 'unknown',
  jsonb: 'unknown',
  void: 'undefined',
}
/** Everything else (text, dates, uuids) travels as text. */
const scalar = (type: string): string =>
  type.startsWith('_') ? `${scalar(type.slice(1))}[]` : (SCALARS[type] ?? 'string')

interface Column {
  name: string
  type: string
  /**
   * False also for a column that only the view has, since no stored column vouches for it; its
   * type then allows null.
   */
  required: boolean
  /**
   * Identity columns count as well, because the database numbers them itself.
   */
  has_default: boolean
  /** The column's check, when it lists the values. */
  listed: string | null
}

// A view shows a table of the same name that clients can't reach, and promises what that one does. It can show more.
const TABLES = `
  select shown.relname as table, json_agg(json_build_object(
    'name', col.attname,
    'type', type.typname,
    'required', coalesce(source.attnotnull, false),
    'has_default', source.atthasdef or source.attidentity <> '',
    'listed', (
      select pg_get_constraintdef(oid) from pg_constraint
      where conrelid = source.attrelid and contype = 'c' and conkey = array[source.attnum]
        and pg_get_constraintdef(oid) ~ '^CHECK \\(\\(\\w+ = (ANY \\(ARRAY\\[)?''[^'']*''::text'
      limit 1
    )
  ) order by col.attnum) as columns
  from pg_class shown
  join pg_attribute col on col.attrelid = shown.oid and col.attnum > 0 and not col.attisdropped
  join pg_type type on type.oid = col.atttypid
  join pg_class stored on stored.oid =
    case shown.relkind when 'v' then to_regclass('app.' || shown.relname) else shown.oid end
  left join pg_attribute source on source.attname = col.attname and source.attrelid = stored.oid
  where shown.relnamespace = 'public'::regnamespace and shown.relkind in ('r', 'v')
  group by shown.relname
  order by shown.relname`

interface Procedure {
  name: string
  arguments: { name: string; type: string }[]
  /** How many of the arguments, counted from the last, can be left out. */
  optional: number
  /**
   * The name of the type; for a procedure that returns a table of its own columns it is just
   * `record`, so `columns` is looked at first.
   */
  returns: string
  set: boolean
  columns: { name: string; type: string }[]
  /**
   * The table whose rows come back, or null when the result isn't a row type.
   */
  table: string | null
}

/**
 * Postgres leaves `proallargtypes` and `proargmodes` null when all arguments are plain inputs.
 * Hence the fallback to `proargtypes`, and a missing mode read as 'i'. Mode 't' marks the columns
 * of `returns table`. Trigger functions are left out, as clients can't call them.
 */
const PROCEDURES = `
  select proc.proname as name, proc.pronargdefaults as optional, proc.proretset as set, returned.typname as returns,
         (select relname from pg_class where oid = returned.typrelid) as table,
         coalesce((select json_agg(json_build_object('name', arg.name, 'type', type.typname) order by arg.place)
           from unnest(coalesce(proc.proallargtypes, proc.proargtypes::oid[]), proc.proargnames, proc.proargmodes)
             with ordinality as arg (type, name, mode, place)
           join pg_type type on type.oid = arg.type where coalesce(arg.mode, 'i') = 'i'), '[]') as arguments,
         coalesce((select json_agg(json_build_object('name', arg.name, 'type', type.typname) order by arg.place)
           from unnest(proc.proallargtypes, proc.proargnames, proc.proargmodes)
             with ordinality as arg (type, name, mode, place)
           join pg_type type on type.oid = arg.type where arg.mode = 't'), '[]') as columns
  from pg_proc proc
  join pg_type returned on returned.oid = proc.prorettype
  where proc.pronamespace = 'public'::regnamespace and returned.typname <> 'trigger'
  order by proc.proname`

/** The names that all modules give types to. */
async function jsonColumnNames(): Promise<Set<string>> {
  const files = projectFiles('src').filter(file => file.endsWith('/jsonColumns.ts'))
  const sources = await Promise.all(files.map(file => readFile(file, 'utf8')))
  const names = sources.flatMap(source => {
    // Each of these files must contain exactly this line; without it `members` is undefined and
    // the next line throws.
    const [, members] = source.split('interface JsonColumns {\n')
    // The indent of the first member tells members from the lines nested in their types: those are
    // indented deeper and don't match. A line `'orders.lines': Line[]` yields `orders.lines`.
    const [indent] = members.match(/^ +/) ?? []
    return [...members.matchAll(new RegExp(`^${indent}'?([\\w.]+)'?:`, 'gm'))].map(match => match[1])
  })
  return new Set(names)
}

async function schemaSource(db: PGlite): Promise<string> {
  const jsonColumns = await jsonColumnNames()

  // Deleting answers whether the name was there and marks it as used in one step. A second request
  // for the same key would get null, so ask once for each column, argument or result.
  const shapeOf = (key: string) => (jsonColumns.delete(key) ? `JsonColumns['${key}']` : null)
  const typeOf = (table: string, column: Column): string => {
    const shape = shapeOf(`${table}.${column.name}`)
    if (shape) return shape
    // A check such as `status = ANY (ARRAY['open'::text, 'paid'::text])` becomes `'open' |
    // 'paid'`; the quotes stay, as TypeScript needs them too.
    const values = column.listed?.match(/'[^']*'(?=::text)/g)
    return values ? values.join(' | ') : scalar(column.type)
  }

  const tables = (await db.query<{ table: string; columns: Column[] }>(TABLES)).rows
  const rows = tables.map(({ table, columns }) => {
    const fields = columns.map(
      column => `  ${column.name}: ${typeOf(table, column)}${column.required ? '' : ' | null'}`,
    )
    return `/** A row of ${table}. */\nexport type ${rowName(table)} = {\n${fields.join('\n')}\n}`
  })
  const required = tables.map(({ table, columns }) => {
    // A column with a default may be left out of a new row even if it can't be null. A table
    // without such columns gets `never`, which makes `NewRow` demand nothing.
    const names = columns.filter(column => column.required && !column.has_default).map(column => `'${column.name}'`)
    return `  ${table}: ${names.join(' | ') || 'never'}`
  })

  const procedures = (await db.query<Procedure>(PROCEDURES)).rows.map(procedure => {
    const sent = procedure.arguments.map(({ name, type }, place) => {
      // Postgres allows defaults only at the end of the inputs. With three arguments and one
      // default, place 2 is optional, since 2 >= 3 - 1.
      const optional = place >= procedure.arguments.length - procedure.optional
      return `${name}${optional ? '?' : ''}: ${shapeOf(`${procedure.name}.${name}`) ?? scalar(type)} | null`
    })
    // From the most specific to the least: own columns, the row of a table, a named JSON shape, a
    // plain type. `returns table` also counts as a set, so it gets its `[]` below.
    const answered = procedure.columns.length
      ? `{ ${procedure.columns.map(({ name, type }) => `${name}: ${scalar(type)} | null`).join('; ')} }`
      : procedure.table
        ? rowName(procedure.table)
        : (shapeOf(procedure.name) ?? scalar(procedure.returns))
    const args = sent.length ? `{ ${sent.join('; ')} }` : 'Record<string, never>'
    return `  ${procedure.name}: { Args: ${args}; Returns: ${answered}${procedure.set ? '[]' : ''} }`
  })
  // Has to come after both tables and procedures were mapped, as each takes its names out of the
  // set.
  if (jsonColumns.size)
    throw new Error(
      `A jsonColumns.ts names columns, arguments or procedures that the database doesn't have: ${[...jsonColumns].join(', ')}`,
    )

  // Comments inside this text are part of the output, so changing one makes `--check` fail until
  // the types are written again.
  return `// Written by \`npm run types\` from the migrations. Change those, not this file.
import type { JsonColumns } from './jsonColumns'

${rows.join('\n\n')}

/** The row of each table, by the table's name. */
export type Tables = {
${tables.map(({ table }) => `  ${table}: ${rowName(table)}`).join('\n')}
}

export type TableName = keyof Tables

/** The columns that every new row must fill; the database knows what to write into the others. */
type RequiredColumns = {
${required.join('\n')}
}

/** What can be sent to make a new row. */
export type NewRow<Name extends TableName> = Partial<Tables[Name]> & Pick<Tables[Name], RequiredColumns[Name] & keyof Tables[Name]>

/** What each procedure takes and answers. */
export type Procedures = {
${procedures.join('\n')}
}

/** All of it in the form that the client reads. */
export type Database = {
  public: {
    Tables: {
      [Name in TableName]: {
        Row: Tables[Name]
        Insert: NewRow<Name>
        Update: Partial<Tables[Name]>
        Relationships: []
      }
    }
    Views: Record<never, never>
    Functions: Procedures
  }
}
`
}

const db = await testDatabase()
const source = await schemaSource(db)
await db.close()

if (!process.argv.includes('--check')) {
  // Reached only if `schemaSource` didn't throw, so a failed run leaves the old file as it was. In
  // the check below, a file that can't be read counts as empty and therefore stale.
  await writeFile(FILE, source)
} else if (source !== (await readFile(FILE, 'utf8').catch(() => ''))) {
  console.error('The row types are stale: run `npm run types`.')
  process.exit(1)
}
