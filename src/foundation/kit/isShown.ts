/** Whether an element is there to be seen; Safari before 17.4 can't tell it by itself. */
export const isShown = (element: Element): boolean =>
  element.checkVisibility ? element.checkVisibility() : element.getClientRects().length > 0
