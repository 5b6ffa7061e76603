import type { PGlite } from './database'

export interface Column {
  name: string
  type: string
  /** The expression that fills the column of a table when a new row doesn't. */
  default?: string | null
}

export interface Table {
  columns: Column[]
  primaryKey: string[]
}

export interface Procedure {
  args: { name: string; type: string }[]
  /** How many of the first arguments have no default. */
  required: number
  returns: 'nothing' | 'value' | 'row'
  /** The columns of a row that it gives. */
  columns: Column[]
  /** Whether it gives any number of values or rows. */
  many: boolean
}

export interface Catalogue {
  table(name: string): Promise<Table | undefined>
  /** All procedures of this name: they differ in their arguments. */
  procedures(name: string): Promise<Procedure[]>
}

/** What the exposed schema holds, remembered until a table or procedure changes. */
export async function openCatalogue(db: PGlite): Promise<Catalogue> {
  const tables = new Map<string, Table>()
  const procedures = new Map<string, Procedure[]>()
  // platform.sql sends this after every change of the schema, as the hosted service does.
  await db.listen('pgrst', () => {
    tables.clear()
    procedures.clear()
  })
  return {
    async table(name) {
      const known = tables.get(name)
      if (known) return known
      const [found] = (await db.query<Table>(TABLE, [name])).rows
      if (found) tables.set(name, found)
      return found
    },
    async procedures(name) {
      const known = procedures.get(name)
      if (known) return known
      const found = (await db.query<Procedure>(PROCEDURES, [name])).rows
      if (found.length) procedures.set(name, found)
      return found
    },
  }
}

const TABLE = `
  select
    (select json_agg(json_build_object(
       'name', attname,
       'type', format_type(atttypid, null),
       'default', case when attgenerated = '' then pg_get_expr(adbin, adrelid) end
     ) order by attnum)
     from pg_attribute left join pg_attrdef on adrelid = attrelid and adnum = attnum
     where attrelid = tables.oid and attnum > 0 and not attisdropped) as columns,
    coalesce((select json_agg(attname)
     from pg_index join pg_attribute on attrelid = indrelid and attnum = any(indkey)
     where indrelid = tables.oid and indisprimary), '[]') as "primaryKey"
  from pg_class as tables
  where relnamespace = 'public'::regnamespace and relname = $1 and relkind in ('r', 'p', 'v', 'm')`

const PROCEDURES = `
  select
    coalesce((select json_agg(json_build_object('name', name, 'type', format_type(type, null)) order by place)
      from unnest(coalesce(proallargtypes, proargtypes::oid[]), proargnames, proargmodes)
        with ordinality as args (type, name, mode, place)
      where coalesce(mode, 'i') in ('i', 'b')), '[]') as args,
    pronargs - pronargdefaults as required,
    case
      when prorettype = 'void'::regtype then 'nothing'
      when typtype = 'c' or prorettype = 'record'::regtype or proargmodes && '{o,b,t}' then 'row'
      else 'value'
    end as returns,
    coalesce(
      (select json_agg(json_build_object('name', name, 'type', format_type(type, null)) order by place)
       from unnest(proallargtypes, proargnames, proargmodes) with ordinality as args (type, name, mode, place)
       where mode in ('o', 'b', 't')),
      (select json_agg(json_build_object('name', attname, 'type', format_type(atttypid, null)) order by attnum)
       from pg_attribute where attrelid = typrelid and attnum > 0 and not attisdropped),
      '[]') as columns,
    proretset as many
  from pg_proc join pg_type on pg_type.oid = prorettype
  where pronamespace = 'public'::regnamespace and proname = $1 and prokind = 'f'`
