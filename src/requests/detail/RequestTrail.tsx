import type { RequestStep, WorkflowRequest } from '../../foundation/backend/schema'
import { StepTrail } from '../../foundation/records/StepTrail'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { momentText } from '../momentText'
import { requestScreenText } from '../screenTexts'
import { departmentLabel, stageLabel } from '../texts'
import { requestStageTimeline, stageStartedAt } from '../workflow'

interface RequestTrailProps {
  request: WorkflowRequest
  /** Those of the request. */
  steps: RequestStep[]
}

/** The stages of a request in their order: who decided, and whose desk it is on since when. */
export function RequestTrail({ request, steps }: RequestTrailProps) {
  const { lang } = useLanguage()
  const moment = (at: string | null) => <bdi dir="ltr">{momentText(at)}</bdi>
  return (
    <StepTrail
      testId="req-workflow"
      steps={requestStageTimeline(request, steps).map(node => {
        const [name, department] = [stageLabel(node, lang), departmentLabel(lang, node.department)]
        return {
          key: node.key,
          name,
          state: node.state,
          notes: (
            <>
              {/* Most stages are named after it. */}
              {!name.toLowerCase().includes(department.toLowerCase()) && <span className="block">{department}</span>}
              {node.actedBy && (
                <span className="block">
                  <bdi>{shownPerson(node.actedBy, lang)}</bdi> · {moment(node.actedAt)}
                </span>
              )}
              {node.state === 'current' && (
                <span className="block">
                  {requestScreenText(lang, 'pending')} · {requestScreenText(lang, 'since')}{' '}
                  {moment(stageStartedAt(request, steps))}
                </span>
              )}
            </>
          ),
        }
      })}
    />
  )
}
