/** Stands in place of a small table or chart that has nothing to show. */
export const EmptyNote = ({ text }: { text: string }) => (
  <p className="px-2 py-6 text-center text-sm text-slate-500">{text}</p>
)
