/*
 * Lets an employee pick a kind of request, fill in its form, and follow what was sent. The state
 * `kind` decides what is drawn: with one set, the form takes the whole screen; without, there are
 * two sides, one for new requests and one for the employee's own. Both sides start a form through
 * `choose`, and a sent form ends in `finish`, which leads to the second side. A request handed in
 * through `options` skips the picking and opens its form at once.
 */
import { useCallback, useState } from 'react'
import { isRequestKind, REQUEST_KINDS, type RequestKindKey } from '../../foundation/collaboration/requestKinds'
import { holdsWords } from '../../foundation/text/textSearch'
import { CARD, InitialsAvatar, LoadFailed, SearchField, ServiceHeader, SkeletonList } from '../pieces'
import { StatusMessage } from '../StatusMessage'
import type { ServiceProps } from '../serviceProps'
import { useMobileData } from '../useMobileData'
import { EmployeeRequestForm } from './EmployeeRequestForm'
import { MyRequestsList } from './MyRequestsList'
import { KIND_LOOKS, recentKinds, rememberKind } from './requestKinds'

interface OfferedKinds {
  /**
   * `type` is any string here, so it has to pass `isRequestKind` before it is used as a key of
   * `REQUEST_KINDS`.
   */
  items: { type: string; scope: 'general' | 'department' }[]
  department: string | null
}

/** Where an employee asks for something, and sees what became of it. */
export function EmployeeRequestsScreen({ options, onBack, onChanged, onAuthFail }: ServiceProps) {
  // Read from the options when the screen is mounted; later changes to them have no effect here.
  const [prefill, setPrefill] = useState(options.request)
  const offered = useMobileData<OfferedKinds>('req_types', onAuthFail)
  const [kind, setKind] = useState<RequestKindKey | undefined>(prefill?.type)
  const [side, setSide] = useState<'new' | 'mine'>('new')
  // The notice stays while switching between the sides, until another kind is chosen.
  const [sent, setSent] = useState(false)

  // The same at each drawing, which comes whenever the first page is asked for again: long lists stay as they are.
  const choose = useCallback((kind: RequestKindKey) => {
    setSent(false)
    rememberKind(kind)
    setPrefill(undefined)
    setKind(kind)
  }, [])
  // Without a kind the form gives way to the two sides, and `mine` is the one shown, so the
  // employee lands on the list with the notice above it. `onChanged` then tells the parent.
  function finish() {
    setPrefill(undefined)
    setKind(undefined)
    setSide('mine')
    setSent(true)
    onChanged()
  }

  // Back from a prefilled form leaves the screen, since nobody picked that kind here; otherwise it
  // returns to the sides. The picker is unmounted meanwhile, so its search starts empty again.
  if (kind) {
    return (
      <EmployeeRequestForm
        kind={kind}
        prefill={prefill}
        onBack={prefill ? onBack : () => setKind(undefined)}
        onSent={finish}
        onAuthFail={onAuthFail}
      />
    )
  }
  const sides = { new: 'طلب جديد', mine: 'متابعة طلباتي' }
  // Data is looked at before the error, so kinds already loaded stay in view even if an error
  // stands beside them. With neither, the skeleton shows.
  return (
    <>
      <ServiceHeader title="الطلبات" onBack={onBack} />
      <div className="grid grid-cols-2 gap-1 rounded-xl bg-slate-200 p-1">
        {(Object.keys(sides) as (keyof typeof sides)[]).map(key => (
          <button
            key={key}
            type="button"
            data-testid={`reqs-side-${key}`}
            aria-pressed={key === side}
            onClick={() => setSide(key)}
            className="min-h-11 rounded-lg text-sm aria-pressed:bg-white aria-pressed:font-semibold"
          >
            {sides[key]}
          </button>
        ))}
      </div>
      {sent && <StatusMessage m={{ ok: true, text: 'أُرسل طلبك، وستصلك نتيجته هنا.' }} />}
      {side === 'mine' && <MyRequestsList onAgain={choose} onAuthFail={onAuthFail} />}
      {side === 'new' &&
        (offered.data ? (
          <KindPicker offered={offered.data} onChoose={choose} />
        ) : offered.error ? (
          <LoadFailed text={offered.error} onRetry={offered.reload} />
        ) : (
          <SkeletonList />
        ))}
    </>
  )
}

function KindPicker({ offered, onChoose }: { offered: OfferedKinds; onChoose: (kind: RequestKindKey) => void }) {
  const [query, setQuery] = useState('')
  // Blanks alone count as no search, so the recent kinds stay visible.
  const sought = query.trim()
  // Picks the kinds of one scope and drops those this app doesn't know. Without that check,
  // looking up the name of an unknown kind would fail in `matching`.
  const ofScope = (scope: string) =>
    offered.items.flatMap(item => (item.scope === scope && isRequestKind(item.type) ? [item.type] : []))
  const matching = (kinds: RequestKindKey[]) =>
    kinds.filter(kind => holdsWords([REQUEST_KINDS[kind].name, REQUEST_KINDS[kind].hint], sought))

  // A kind used before is shown again just while it is still offered. During a search this group
  // goes, as its kinds would stand twice among the results.
  const recent = sought ? [] : recentKinds().filter(kind => offered.items.some(({ type }) => type === kind))
  // With no match the department's group disappears along with its title, whereas the general
  // group keeps its title above an empty list.
  const department = matching(ofScope('department'))
  return (
    <>
      <SearchField label="ابحث عن نوع الطلب" testId="req-search" value={query} onChange={setQuery} />
      {recent.length > 0 && <Kinds title="استخدمتها مؤخرًا" kinds={recent} onChoose={onChoose} />}
      <Kinds title="طلبات عامة لكل الموظفين" kinds={matching(ofScope('general'))} onChoose={onChoose} />
      {department.length > 0 && (
        <Kinds
          title={['طلبات قسمك', offered.department].filter(Boolean).join(' — ')}
          kinds={department}
          onChoose={onChoose}
        />
      )}
    </>
  )
}

interface KindsProps {
  title: string
  kinds: RequestKindKey[]
  onChoose: (kind: RequestKindKey) => void
}

/**
 * A kind can stand in the recent group and in its own at once; the keys need to differ within one
 * list alone.
 */
const Kinds = ({ title, kinds, onChoose }: KindsProps) => (
  <section className="grid grid-cols-1 gap-2">
    <h3 className="text-sm font-semibold text-slate-700">{title}</h3>
    <ul className="grid grid-cols-[repeat(auto-fill,minmax(9.5rem,1fr))] gap-2">
      {kinds.map(kind => {
        // Takes the texts from the app's own definitions, as the offer brings no more than type
        // and scope.
        const { name, hint } = REQUEST_KINDS[kind]
        return (
          <li key={kind}>
            <button
              type="button"
              data-testid={`kind-${kind}`}
              onClick={() => onChoose(kind)}
              className={`${CARD} flex h-full w-full items-center gap-2 p-3! text-start`}
            >
              <InitialsAvatar id={kind} {...KIND_LOOKS[kind]} />
              <span className="min-w-0">
                <strong className="block text-sm">{name}</strong>
                <span className="text-xs text-slate-600">{hint}</span>
              </span>
            </button>
          </li>
        )
      })}
    </ul>
  </section>
)
