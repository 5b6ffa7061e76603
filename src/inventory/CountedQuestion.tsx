import type { AskedAgain } from '../foundation/forms/ConfirmButton'
import { StepButton } from '../foundation/forms/StepButton'
import { secondaryBtnCls } from '../foundation/kit/theme'

interface CountedQuestionProps {
  id: string
  /** What counts found, by `foundByCounts`. */
  found?: AskedAgain
  question: string
  yes: string
  no: string
  /** Takes the step that waited for the answer. */
  onAnswer: (counted: boolean) => Promise<unknown>
}

/** Nobody but the user knows whether goods were there when stock was counted. */
export function CountedQuestion({ id, found, question, yes, no, onAnswer }: CountedQuestionProps) {
  return (
    <>
      <p className="whitespace-pre-line text-slate-700">{found?.asks}</p>
      <p className="mt-3 font-medium text-slate-900">{question}</p>
      <div className="mt-5 flex flex-wrap gap-2">
        {([true, false] as const).map(counted => (
          <StepButton
            key={`${counted}`}
            testId={`${id}-counted-${counted}`}
            onStep={() => onAnswer(counted)}
            look={secondaryBtnCls}
          >
            {counted ? yes : no}
          </StepButton>
        ))}
      </div>
    </>
  )
}
