/** Stands in place of a whole list that has nothing to show. */
export const EmptyState = ({ text }: { text: string }) => (
  <div className="px-4 py-12 text-center text-sm text-slate-500">{text}</div>
)
