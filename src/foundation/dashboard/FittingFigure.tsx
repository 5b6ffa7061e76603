interface FittingFigureProps {
  value: string | number
  testId?: string
}

/** How wide a digit is, beside its height. */
const DIGIT = 0.62

/** A figure on one line, in smaller digits where its card is too narrow. The card is its container. */
export const FittingFigure = ({ value, testId }: FittingFigureProps) => (
  <bdi
    dir="ltr"
    data-testid={testId}
    className="whitespace-nowrap"
    style={{ fontSize: `min(1em, ${(100 / (String(value).length * DIGIT)).toFixed(1)}cqi)` }}
  >
    {value}
  </bdi>
)
