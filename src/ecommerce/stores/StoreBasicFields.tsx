/*
 * Draws the fields for name, identifier, domain, currency and kind, and holds none of their values
 * itself. They live in the form of the parent, which gets each change through set as a partial
 * object. The only state here is whether the identifier still follows the name.
 */
import { useState } from 'react'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { inputCls } from '../../foundation/kit/theme'
import { STORE_KINDS } from '../statuses'
import { slugify } from '../storeFigures'
import type { StoreForm } from '../storeForm'
import { useStoreText } from './texts'

interface StoreBasicFieldsProps {
  form: StoreForm
  set: (changes: Partial<StoreForm>) => void
}

/** What every store begins with. Until somebody types another one, a new store's identifier follows its name. */
export function StoreBasicFields({ form, set }: StoreBasicFieldsProps) {
  const text = useStoreText()
  // A stored store arrives with its identifier filled in, so renaming it leaves the identifier
  // alone.
  const [slugTyped, setSlugTyped] = useState(form.slug !== '')
  // Clearing the field counts as typing too: the identifier then stays empty and the next letter
  // of the name does not fill it again.
  const typeSlug = (slug: string) => {
    setSlugTyped(true)
    set({ slug })
  }
  // Name and slug go out in one set call, because the parent spreads the form of the current
  // render and a second call would undo the first. 'Noor & Sons' gives 'noor-sons'; a purely
  // Arabic name gives an empty slug, which the required field makes the user fill in.
  return (
    <>
      <FieldLabel label={text('name')}>
        <input
          required
          data-testid="ecs-name"
          value={form.name}
          onChange={({ target: { value: name } }) => set(slugTyped ? { name } : { name, slug: slugify(name) })}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={text('slug')}>
        <input
          required
          dir="ltr"
          data-testid="ecs-slug"
          value={form.slug}
          onChange={({ target }) => typeSlug(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={text('domain')} hint={text('domain_hint')}>
        <input
          dir="ltr"
          data-testid="ecs-domain"
          value={form.domain}
          onChange={({ target }) => set({ domain: target.value })}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={text('currency')}>
        <input
          required
          dir="ltr"
          maxLength={3}
          data-testid="ecs-currency"
          value={form.currency}
          onChange={({ target }) => set({ currency: target.value.toUpperCase() })}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={text('kind')}>
        <ChoiceSelect data-testid="ecs-kind" choices={STORE_KINDS} value={form.kind} onChoose={kind => set({ kind })} />
      </FieldLabel>
    </>
  )
}
