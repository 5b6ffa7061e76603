/*
 * Draws one department as a card whose head folds and unfolds it. The body leads on in three ways:
 * a chip opens a single service, one button opens the department's own view, and another asks for
 * an addition to it. The card keeps no state; the parent decides whether it is open and acts on
 * what the callbacks report.
 */
import { ChevronDown, Lightbulb, Lock } from 'lucide-react'
import type { ViewKey } from '../../foundation/access/views'
import { showToast } from '../../foundation/kit/notices/toasts'
import type { ScreenHint } from '../../foundation/kit/screens/navHints'
import { cardCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import type { ServiceRequestDraft } from '../serviceRequests/serviceRequest'
import type { GuideDepartment } from './catalogue'
import type { GuideService } from './departmentServices'
import { guideText } from './texts'

interface GuideDepartmentCardProps {
  department: GuideDepartment
  /**
   * Locked services are in here too, and count in the number next to the heading. `leaf` and `key`
   * together make the React key of a chip, so no two services of a department may share both.
   */
  services: GuideService[]
  /**
   * While this is false the body isn't rendered at all, so its picture isn't requested and the
   * chips and buttons don't exist. The summary then moves into the head, cut to one line.
   */
  open: boolean
  onToggle: () => void
  /**
   * The button of the department passes only its `entry`; a chip adds the hint of its service.
   */
  onGo: (view: ViewKey, hint?: ScreenHint) => void
  /**
   * Gets the kind `new_service` and a title with the department's name filled in, such as
   * "Addition in Sales".
   */
  onAsk: (wish: Pick<ServiceRequestDraft, 'kind' | 'title'>) => void
}

/** What a department is for, how to begin with it, and the way to each of its services. */
export function GuideDepartmentCard(props: GuideDepartmentCardProps) {
  const { department, services, open, onToggle, onGo, onAsk } = props
  // The English texts of `steps` and `tips` serve as React keys whatever the language, so within
  // one list they must differ.
  const { id, icon, entry, title, about, steps, tips } = department
  const { lang } = useLanguage()
  // Each department has a picture per language: `sales` in English is `/guide/sales.en.webp`. A
  // changed id therefore needs renamed pictures as well.
  const picture = `/guide/${id}.${lang}.webp`

  return (
    <section data-testid={`guide-dept-${id}`} className={`${cardCls} min-w-0 overflow-hidden`}>
      <h2>
        <button
          type="button"
          aria-expanded={open}
          data-testid={`guide-head-${id}`}
          onClick={onToggle}
          className="flex w-full cursor-pointer items-center gap-3 px-4 py-3 text-start transition-colors hover:bg-slate-50 focus-visible:-outline-offset-2"
        >
          <span aria-hidden className="text-2xl leading-none">
            {icon}
          </span>
          <span className="min-w-0 grow">
            <span className="block font-semibold text-slate-900">{title[lang]}</span>
            {!open && <span className="block truncate text-sm text-slate-600">{about[lang]}</span>}
          </span>
          <ChevronDown
            aria-hidden
            className={`size-5 shrink-0 text-slate-400 transition-transform ${open ? 'rotate-180' : ''}`}
          />
        </button>
      </h2>
      {open && (
        <div className="grid grid-cols-1 gap-4 px-4 pt-2 pb-4 text-sm leading-6 text-slate-700">
          <p className="max-w-prose">{about[lang]}</p>
          <img
            key={picture}
            src={picture}
            alt=""
            loading="lazy"
            width={760}
            height={428}
            onError={event => {
              // Hides a picture that can't be loaded instead of leaving a broken frame. This
              // changes the element itself, unknown to React, which is why the image has the
              // address as its key: another language gives a new element, and its picture isn't
              // hidden by the failure of the last.
              event.currentTarget.hidden = true
            }}
            className="h-auto w-full max-w-xl rounded-lg border border-slate-200"
          />
          <div>
            <h3 className="mb-1 font-semibold text-slate-900">{guideText(lang, 'how')}</h3>
            <ol className="max-w-prose list-decimal space-y-1 ps-5 marker:font-medium marker:text-brand">
              {steps.map(step => (
                <li key={step.en}>{step[lang]}</li>
              ))}
            </ol>
          </div>
          {tips.map(tip => (
            <p key={tip.en} className="flex max-w-prose gap-2 rounded-lg bg-amber-50 px-3 py-2 text-amber-950">
              <Lightbulb aria-hidden className="mt-1 size-4 shrink-0 text-amber-600" />
              {tip[lang]}
            </p>
          ))}
          <div>
            <h3 className="mb-2 font-semibold text-slate-900">
              {guideText(lang, 'services')} <span className="font-normal text-slate-600">({services.length})</span>
            </h3>
            <div className="flex flex-wrap gap-2">
              {services.map(service => (
                <ServiceChip key={`${service.leaf} ${service.key}`} service={service} onGo={onGo} />
              ))}
            </div>
          </div>
          <div className="flex flex-wrap gap-2 border-t border-slate-100 pt-4">
            <button
              type="button"
              data-testid={`guide-open-${id}`}
              onClick={() => onGo(entry)}
              className={primaryBtnCls}
            >
              {guideText(lang, 'open')}
            </button>
            <button
              type="button"
              data-testid={`guide-add-${id}`}
              onClick={() =>
                onAsk({
                  kind: 'new_service',
                  title: fillTemplate(guideText(lang, 'addition_in'), { name: title[lang] }),
                })
              }
              className={secondaryBtnCls}
            >
              {guideText(lang, 'addition')}
            </button>
          </div>
        </div>
      )}
    </section>
  )
}

interface ServiceChipProps {
  service: GuideService
  onGo: GuideDepartmentCardProps['onGo']
}

/**
 * The button of a locked service isn't disabled, so a click can still explain the lock in a toast;
 * it doesn't reach `onGo`.
 */
function ServiceChip({ service, onGo }: ServiceChipProps) {
  const { lang } = useLanguage()
  // The same service can stand under several sidebar entries, so the test id names entry, view and
  // key: `guide-service-fixed_assets-journal-fixed_assets` belongs to the entry `fixed_assets` and
  // opens the view `journal`.
  const { leaf, key, view, hint, locked } = service
  // Serves as tooltip, as text for screen readers and as the switch between the two styles. When
  // it is undefined, React leaves the `title` attribute out.
  const state = locked ? guideText(lang, 'is_locked') : undefined
  return (
    <button
      type="button"
      data-testid={`guide-service-${leaf}-${view}-${key}`}
      title={state}
      onClick={() => (locked ? showToast(guideText(lang, 'locked')) : onGo(view, hint))}
      className={`inline-flex cursor-pointer items-center gap-1.5 rounded-full border px-3 py-1 text-start transition-colors pointer-coarse:min-h-10 ${
        state
          ? 'border-slate-200 bg-slate-50 text-slate-600 hover:border-slate-300'
          : 'border-slate-300 bg-white text-slate-800 hover:border-brand hover:bg-brand-tint hover:text-brand-dark'
      }`}
    >
      {service[lang]}
      {locked && <Lock aria-hidden className="size-3.5 shrink-0" />}
      {state && <span className="sr-only">({state})</span>}
    </button>
  )
}
