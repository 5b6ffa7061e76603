import { lazy, Suspense } from 'react'

// The texts are long, and few visitors read them.
const LegalDocuments = lazy(() =>
  import('./LegalDocuments').then(({ LegalDocuments }) => ({ default: LegalDocuments })),
)

/** The service's legal documents, open to everybody. */
export function LegalPages() {
  return (
    <Suspense>
      <LegalDocuments />
    </Suspense>
  )
}
