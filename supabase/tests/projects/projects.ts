import type { User } from '../../callers'

/** Makes a project; its id. */
export async function addProject(by: User, code: string, values: Record<string, unknown> = {}): Promise<string> {
  return add(by, 'projects', { code, name: code, ...values })
}

/** Makes a task of a project; its id. */
export async function addTask(by: User, project_id: string, values: Record<string, unknown> = {}): Promise<string> {
  return add(by, 'project_tasks', { project_id, title: 'Task', ...values })
}

async function add(by: User, table: string, row: Record<string, unknown>): Promise<string> {
  const columns = Object.keys(row)
  const [{ id }] = await by.query<{ id: string }>(
    `insert into ${table} (${columns}) select ${columns} from jsonb_populate_record(null::${table}, $1) returning id`,
    [row],
  )
  return id
}
