/** Stands at the place of a screen whose code is on its way. */
export const ScreenLoading = () => (
  <p data-testid="screen-loading" className="py-16 text-center text-slate-500">
    …
  </p>
)
