declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'project_tasks.depends_on': string[]
    'project_tasks.tags': string[]
  }
}

export {}
