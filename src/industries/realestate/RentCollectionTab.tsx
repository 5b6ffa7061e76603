import { useMemo, useState } from 'react'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { inputCls } from '../../foundation/kit/theme'
import { PagedList } from '../../foundation/lists/pages/PagedList'
import { useRereadLists } from '../../foundation/lists/pages/useRereadLists'
import { useLanguage } from '../../foundation/text/language'
import { useCanEdit } from '../frame/sectors'
import { CollectForm } from './CollectForm'
import { rentColumns } from './columns'
import type { DueRent } from './jsonColumns'
import { collectRent, rentPages } from './realEstateSteps'
import { type InstalmentFilter, LEASE_INSTALMENT_FILTERS, realEstateText } from './texts'

const isFilter = (key: string): key is InstalmentFilter => Object.hasOwn(LEASE_INSTALMENT_FILTERS, key)

/** What renters owe, the earliest first, and where it is collected. */
export function RentCollectionTab({ focus }: HubScreenProps) {
  const { lang } = useLanguage()
  const canEdit = useCanEdit('realestate')
  const [filter, setFilter] = useState<InstalmentFilter>(isFilter(focus) ? focus : 'all_open')
  const pages = useMemo(() => rentPages(filter), [filter])
  const columns = useMemo(() => rentColumns(lang), [lang])
  const { version, take } = useRereadLists()
  const [collecting, setCollecting] = useState<DueRent>()
  const text = (key: Parameters<typeof realEstateText>[1]) => realEstateText(lang, key)
  return (
    <>
      <PagedList
        id="co"
        title={text('collection')}
        pages={pages}
        version={version}
        columns={columns}
        actions={[
          {
            key: 'collect',
            label: text('collect'),
            onClick: setCollecting,
            show: ({ state }) => canEdit && state !== 'paid',
          },
        ]}
        searchHint={text('search')}
        filters={
          <ChoiceSelect
            data-testid="co-filter"
            aria-label={text('filter')}
            choices={LEASE_INSTALMENT_FILTERS}
            value={filter}
            onChoose={setFilter}
            className={`${inputCls} w-auto!`}
          />
        }
        empty={text('none')}
        foot={text('note')}
      />
      {collecting && (
        <CollectForm
          due={collecting}
          onCollect={payment => take(collectRent(collecting.id, payment))}
          onClose={() => setCollecting(undefined)}
        />
      )}
    </>
  )
}
