import { Fragment } from 'react'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'

interface WhoSellsProps {
  cashier: string
  /** What its shifts call the register. */
  register?: string
  branch?: string
  /** Its number. */
  shift?: string
}

/** Who sells where. On a phone that takes more than one line, and none of them ends within a code. */
export function WhoSells({ cashier, register, branch, shift }: WhoSellsProps) {
  const { lang } = useLanguage()
  return (
    <>
      <b className="font-bold text-slate-900">
        <bdi>{shownPerson(cashier, lang)}</bdi>
      </b>
      {[register, branch, shift].map(
        name =>
          name && (
            <Fragment key={name}>
              {'\u00a0· '}
              <bdi className={name === branch ? undefined : 'whitespace-nowrap'}>{name}</bdi>
            </Fragment>
          ),
      )}
    </>
  )
}
