/** Stands for a front end that isn't built yet. */
export function ComingPage({ ar, en }: { ar: string; en: string }) {
  return (
    <main className="grid min-h-screen place-content-center gap-2 p-6 text-center">
      <h1 className="text-2xl font-semibold">{ar}</h1>
      <p className="text-slate-600">قريباً</p>
      <p lang="en" dir="ltr" className="mt-4 text-slate-600">
        {en}: coming soon
      </p>
    </main>
  )
}
