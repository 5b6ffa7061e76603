/** A name on two lines at most. It runs in its own direction, but begins where the others begin. */
export const ItemName = ({ name }: { name: string }) => (
  <span className="line-clamp-2 break-words text-left font-medium text-slate-900 text-sm leading-5 [unicode-bidi:plaintext] rtl:text-right">
    {name}
  </span>
)
