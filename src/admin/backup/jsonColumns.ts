/** By the id of a document: what its customer or supplier is called today, where it names another. */
export interface RenamedDocuments {
  invoices: Record<string, string>
  purchases: Record<string, string>
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    renamed_documents: RenamedDocuments
  }
}
