/*
 * Answers HTTP requests for tables and procedures by building SQL, running it as the caller and
 * passing on the JSON that the database wrote. handleRest reads the path and headers, then
 * answerTable or callProcedure picks the builder. The builders of a request share one Statement:
 * each value they bind gets the next placeholder, and run sends these values along with the
 * finished text. Column names reach the SQL only after a match in the catalogue. Refusals are
 * thrown from any depth and become responses in handleRest alone.
 */
import type { Catalogue, Column, Table } from './catalogue'
import { asCaller, type Caller, type PGlite } from './database'
import { readObjects, refuseObjectsInTexts } from './restBody'
import { filterSql, namesIn, orderSql, quoted, Statement, selectSql } from './restQuery'
import { databaseRefusal, RestRefusal } from './restRefusal'

export interface RestContext {
  db: PGlite
  catalogue: Catalogue
}

/**
 * One request with what its address and headers ask for. It is handed down unchanged, except that
 * callProcedure passes readRows a copy with other wishes.
 */
interface Call extends RestContext {
  request: Request
  caller: Caller
  params: URLSearchParams
  /** Whether the client asked for exactly one row instead of a list. */
  single: boolean
  /** Whether the client asked for something like `return=representation`. */
  prefers(wish: string): boolean
}

/**
 * The cap for reads and for the results of a procedure. A larger `limit` is lowered to it without
 * a refusal. Rows that a write returns are not capped.
 */
const MOST_ROWS = 1000

/** Tables and procedures, as the hosted service offers them. Row-level security decides what the caller may do. */
export async function handleRest(request: Request, context: RestContext, caller: Caller): Promise<Response> {
  const { pathname, searchParams: params } = new URL(request.url)
  // `return=representation, count=exact` gives two wishes. They are compared as whole texts, so a
  // different case or an added parameter is no match, and a missing header matches no wish.
  const wishes = (request.headers.get('prefer') ?? '').split(/\s*,\s*/)
  const single = request.headers.get('accept')?.includes('vnd.pgrst.object') ?? false
  const call: Call = { ...context, request, caller, params, single, prefers: wish => wishes.includes(wish) }
  try {
    // `/rest/v1/customers` leaves `rpc` undefined, while `/rest/v1/rpc/customers` sets both. Dots,
    // encoded characters and further slashes don't fit `\w+`, so the name stays undefined and the
    // answer is 404.
    const [, rpc, name] = /^\/rest\/v1\/(rpc\/)?(\w+)$/.exec(pathname) ?? []
    if (!name) throw new RestRefusal(404, 'PGRST125', 'Invalid path specified in request URL')
    // Without this `await` a rejected promise would leave the function past the `catch`, and
    // refusals would not become responses.
    return await (rpc ? callProcedure(call, name) : answerTable(call, name))
  } catch (error) {
    const refusal = error instanceof RestRefusal ? error.toResponse() : databaseRefusal(error, caller)
    // Errors without a text as their `code` are no answer of the database. They go on to whoever
    // called handleRest.
    if (!refusal) throw error
    return refusal
  }
}

async function answerTable(call: Call, name: string): Promise<Response> {
  const table = await call.catalogue.table(name)
  if (!table) throw new RestRefusal(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`)
  const statement = new Statement(name, table.columns)
  switch (call.request.method) {
    case 'GET':
    case 'HEAD':
      return readRows(call, statement, `public.${quoted(name)}`)
    case 'POST':
      return insertRows(call, statement, table)
    case 'PATCH':
      return updateRows(call, statement)
    case 'DELETE':
      return writeRows(call, statement, `delete from public.${quoted(name)} as target ${chosenRows(call, statement)}`)
    default:
      throw new RestRefusal(405, 'PGRST117', `Unsupported HTTP method: ${call.request.method}`)
  }
}

// Reading ------------------------------------------------------------------------------------------------------------

async function readRows(call: Call, statement: Statement, source: string): Promise<Response> {
  const { params, request } = call
  // What isn't one of these four is read as a filter, so a misspelt parameter is refused as an
  // unknown column instead of being ignored.
  const filters = [...params].filter(([name]) => !['select', 'order', 'limit', 'offset'].includes(name))
  // This text stands in the SQL twice when a total is wanted. Both places use the same
  // placeholders, so the filters are bound once.
  const from = `from ${source} as target ${filterSql(statement, filters)}`
  const offset = wholeNumber(params, 'offset') ?? 0
  const limit = Math.min(wholeNumber(params, 'limit') ?? MOST_ROWS, MOST_ROWS)
  // Order, limit and offset stand inside the page, so `count` is the rows of this page while
  // `total` is all that match. json_agg gives null for no rows, hence the empty list in its place.
  const { count, total, body } = await run(
    call,
    statement,
    `select count(*)::int as count,
       ${call.prefers('count=exact') ? `(select count(*)::int ${from})` : 'null'} as total,
       ${request.method === 'HEAD' ? "''" : "coalesce(json_agg(page), '[]')::text"} as body
     from (
       select ${selectSql(statement, params.get('select'))} ${from} ${orderSql(statement, params.get('order'))}
       limit ${limit} offset ${offset}
     ) as page`,
  )
  if (total !== null && offset > total) {
    const details = `An offset of ${offset} was requested, but there are only ${total} rows.`
    throw new RestRefusal(416, 'PGRST103', 'Requested range not satisfiable', details)
  }
  const range = count ? `${offset}-${offset + count - 1}` : '*'
  return json(body, total !== null && count < total ? 206 : 200, `${range}/${total ?? '*'}`)
}

function wholeNumber(params: URLSearchParams, name: string): number | undefined {
  const text = params.get(name)
  if (text === null) return
  // Fifteen digits stay below 2^53, so the number is exact and can stand in the SQL as it is. A
  // missing parameter gets the default, but an empty one is refused.
  if (!/^\d{1,15}$/.test(text)) throw new RestRefusal(400, 'PGRST100', `${name} must be a whole number`)
  return Number(text)
}

interface Answer {
  count: number
  total: number | null
  /** The rows or the value as JSON, written by the database and passed on unread. */
  body: string
}

async function run(call: Call, statement: Statement, sql: string): Promise<Answer> {
  return asCaller(call.db, call.caller, async tx => {
    // An aggregate gives one row even when nothing matched, so having no row at all can't mean an
    // empty result.
    const answer = (await tx.query<Answer>(sql, statement.values)).rows.at(0)
    // The embedded database says nothing when its stack overflows. No answer may pass for a success.
    if (!answer) throw new RestRefusal(500, '54001', 'stack depth limit exceeded')
    if (!call.single) return answer
    if (answer.count !== 1) {
      const message = 'Cannot coerce the result to a single JSON object'
      throw new RestRefusal(406, 'PGRST116', message, `The result contains ${answer.count} rows`)
    }
    return { ...answer, body: answer.body.slice(1, -1) }
  })
}

function json(body: string, status = 200, range = '*/*'): Response {
  return new Response(body, {
    status,
    headers: { 'content-type': 'application/json; charset=utf-8', 'content-range': range },
  })
}

// Writing ------------------------------------------------------------------------------------------------------------

async function insertRows(call: Call, statement: Statement, table: Table): Promise<Response> {
  const { params } = call
  const sent = await readObjects(call.request)
  const names = params.get('columns')
  // Objects with different keys share one list: `[{"a":1},{"b":2}]` fills both columns in both
  // rows. When `columns` is given, keys outside it are left unread.
  const columns = sentColumns(statement, names ? namesIn(names) : sent.objects.flatMap(Object.keys))
  refuseObjectsInTexts(sent.objects, columns)
  const list = columns.map(column => quoted(column.name)).join(', ')

  let rows = statement.bind(sent.list, 'json')
  // Without this wish a key that an object lacks becomes null. Here the defaults are laid under
  // each object, and the right side of `||` wins, so a null that was sent stays null. The default
  // is SQL from the catalogue and is worked out for each row.
  if (call.prefers('missing=default')) {
    const defaults = columns
      .filter(column => column.default)
      .map(column => `${literal(column.name)}, ${column.default}`)
    rows = `(select json_agg(jsonb_build_object(${defaults.join(', ')}) || sent) from jsonb_array_elements(${rows}::jsonb) as sent)`
  }
  // Without columns there is nothing to list, yet each object still makes a row of defaults: `[{},
  // {}]` inserts two.
  const source = columns.length
    ? `(${list}) select ${list} from json_to_recordset(${rows}) as new (${typed(columns)})`
    : `select from json_array_elements(${rows})`
  const upsert = conflictSql(call, statement, table, columns)
  return writeRows(call, statement, `insert into public.${quoted(statement.source)} as target ${source} ${upsert}`, 201)
}

/**
 * An empty result leaves a plain insert, where a duplicate key is the database's error and is
 * answered with 409. Ignoring goes before merging when both are wished for.
 */
function conflictSql({ params, prefers }: Call, statement: Statement, table: Table, columns: Column[]): string {
  const target = params.get('on_conflict')
  const key = (target ? namesIn(target) : table.primaryKey).map(name => quoted(statement.column(name).name))
  if (!key.length) return ''
  if (prefers('resolution=ignore-duplicates')) return `on conflict (${key}) do nothing`
  if (!prefers('resolution=merge-duplicates') || !columns.length) return ''
  return `on conflict (${key}) do update set ${columns.map(({ name }) => `${quoted(name)} = excluded.${quoted(name)}`)}`
}

async function updateRows(call: Call, statement: Statement): Promise<Response> {
  const sent = await readObjects(call.request)
  // A second object would give each chosen row two candidates for its new values.
  if (sent.objects.length !== 1) throw new RestRefusal(400, 'PGRST102', 'One object with the new values is needed')
  const columns = sentColumns(statement, Object.keys(sent.objects[0]))
  refuseObjectsInTexts(sent.objects, columns)
  // Without a value there is nothing to change, whichever rows are meant.
  if (!columns.length) return call.prefers('return=representation') ? json('[]') : new Response(null, { status: 204 })
  const changes = columns.map(({ name }) => `${quoted(name)} = new.${quoted(name)}`)
  // Bound before the filters, so the body is `$1` and the filters start at `$2`.
  const source = `json_to_recordset(${statement.bind(sent.list, 'json')}) as new (${typed(columns)})`
  const table = `public.${quoted(statement.source)}`
  return writeRows(
    call,
    statement,
    `update ${table} as target set ${changes} from ${source} ${chosenRows(call, statement)}`,
  )
}

/** Which rows a change is for. One without a filter would change them all and is refused, as on the hosted service. */
function chosenRows({ params, request }: Call, statement: Statement): string {
  // Unlike in readRows, `order`, `limit` and `offset` stay among the filters, where they are
  // looked up as columns.
  const filters = [...params].filter(([name]) => name !== 'select' && name !== 'columns')
  if (filters.length) return filterSql(statement, filters)
  throw new RestRefusal(400, '21000', `${request.method === 'DELETE' ? 'DELETE' : 'UPDATE'} requires a WHERE clause`)
}

async function writeRows(call: Call, statement: Statement, write: string, status?: number): Promise<Response> {
  // Without the wish `returning 1` still yields a row for each change, which is all the count
  // needs. Rows skipped by `do nothing` are not returned and not counted.
  const shown = call.prefers('return=representation')
  const { count, body } = await run(
    call,
    statement,
    `with written as (${write} returning ${shown ? selectSql(statement, call.params.get('select')) : '1'})
     select count(*)::int as count, ${shown ? "coalesce(json_agg(written), '[]')::text" : "''"} as body from written`,
  )
  const range = `*/${call.prefers('count=exact') ? count : '*'}`
  // An insert answers 201 either way. Other writes pass no status, which makes 200 with rows and
  // 204 without.
  if (shown) return json(body, status, range)
  return new Response(null, { status: status ?? 204, headers: { 'content-range': range } })
}

/**
 * Drops repeated names and gives back the catalogue's own columns, so names and types in the SQL
 * come from there. One unknown name refuses the whole request.
 */
function sentColumns(statement: Statement, names: string[]): Column[] {
  return [...new Set(names)].map(name => {
    const column = statement.columns.find(known => known.name === name)
    if (column) return column
    const message = `Could not find the '${name}' column of '${statement.source}' in the schema cache`
    throw new RestRefusal(400, 'PGRST204', message)
  })
}

const typed = (columns: Column[]) => columns.map(({ name, type }) => `${quoted(name)} ${type}`).join(', ')

const literal = (text: string) => `'${text.replaceAll("'", "''")}'`

// Procedures ---------------------------------------------------------------------------------------------------------

async function callProcedure(call: Call, name: string): Promise<Response> {
  if (call.request.method !== 'POST') throw new RestRefusal(405, 'PGRST101', 'Procedures are called by POST')
  const sent = await readObjects(call.request)
  if (sent.objects.length !== 1) throw new RestRefusal(400, 'PGRST102', 'One object with the arguments is needed')
  const names = Object.keys(sent.objects[0])
  // A procedure fits when it knows every name given and lacks none of its required arguments,
  // which stand first. With a, b, c and two required, `{a, b}` fits, but `{a}` and `{a, b, d}`
  // don't.
  const fitting = (await call.catalogue.procedures(name)).filter(
    ({ args, required }) =>
      names.every(given => args.some(arg => arg.name === given)) &&
      args.slice(0, required).every(arg => names.includes(arg.name)),
  )
  const called = `public.${name}${names.length ? `(${names.join(', ')})` : ' without parameters'}`
  if (!fitting.length) {
    throw new RestRefusal(404, 'PGRST202', `Could not find the function ${called} in the schema cache`)
  }
  if (fitting.length > 1) {
    throw new RestRefusal(300, 'PGRST203', `Could not choose the best candidate function between: ${called}`)
  }
  const [{ args, returns, columns, many }] = fitting
  const statement = new Statement(name, columns)
  // Optional arguments that weren't sent are left out of the call, so their defaults apply. One
  // sent as null counts as given.
  const given = args.filter(arg => names.includes(arg.name))
  refuseObjectsInTexts(sent.objects, given)
  const values = given.length
    ? `json_to_recordset(${statement.bind(sent.list, 'json')}) as args (${typed(given)}), `
    : ''
  const result = `public.${quoted(name)}(${given.map(arg => `${quoted(arg.name)} => args.${quoted(arg.name)}`)})`

  if (returns === 'row') {
    // The result stands in for a table, so select, filters, order and limit work on it as well. A
    // procedure that returns a single row answers with an object, not a list.
    return readRows(
      // A count of its own would run the procedure twice.
      { ...call, single: call.single || !many, prefers: wish => wish !== 'count=exact' && call.prefers(wish) },
      statement,
      `(select result.* from ${values}${result} as result)`,
    )
  }
  const source = `from (select result from ${values}${result} as result limit ${MOST_ROWS}) as results`
  const answer = await run(
    call,
    statement,
    many
      ? `select count(*)::int as count, coalesce(json_agg(result), '[]')::text as body ${source}`
      : // A report of megabytes isn't read again to take it out of a list.
        `select 1 as count, coalesce(to_json(result), 'null')::text as body ${source}`,
  )
  // A procedure without a result has run all the same, only its body is dropped.
  return returns === 'nothing' ? new Response(null, { status: 204 }) : json(answer.body)
}
