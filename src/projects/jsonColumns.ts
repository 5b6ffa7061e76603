/** What all projects come to, as the server sums it. */
export interface ProjectFigures {
  projects: {
    id: string
    /** Expenses and wages of its cost centre. */
    cost: number
    /** Something is booked on its cost centre, which therefore stays. */
    booked: boolean
    /** How far its tasks are, in percent. */
    progress: number
    /** How many of them are late. */
    overdue: number
  }[]
  /** The next open tasks that are due within a week. */
  upcoming: {
    id: string
    title: string
    project_id: string
    /** The project's. */
    code: string
    due_date: string
    assignee: string | null
  }[]
}

declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'project_tasks.depends_on': string[]
    'project_tasks.tags': string[]
    project_figures: ProjectFigures
  }
}
