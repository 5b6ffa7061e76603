/*
 * Drives the register screen as a user would, through its test ids and roles, and checks what is
 * listed, printed, saved and deleted. Most tests render one shared description with a few parts
 * replaced, and read the table back as lines of text. Where the order of events matters,
 * `answerLater` holds the server's answer back, so that a test can act in between.
 */
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { Circle } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { click, type } from '../../../../tests/screen'
import { onToast } from '../../kit/notices/toasts'
import { LanguageContext } from '../../text/language'
import { OWNER_NAME } from '../../text/names'
import { CrudListScreen, type CrudSpec } from './CrudListScreen'
import type { FormValues } from './crudSpec'

/**
 * Most properties are optional, so that rows can lack a number, a name or an amount.
 */
interface Plan {
  id: string
  number?: string
  name?: string
  status: string
  amount?: number | null
  items?: object[]
  secret?: string
}

/**
 * The first is found by its number, the second by its name. The third has neither and no amount,
 * which tests the dashes and the sum.
 */
const plans: Plan[] = [
  { id: '1', number: 'INV-1', name: 'Ali', status: 'open', amount: 10 },
  { id: '2', name: 'The invoice', status: 'done', amount: 20.5 },
  { id: '3', status: 'open', amount: null },
]

/**
 * Shared by the tests, so a change here moves many expectations. The hidden required field has a
 * default; without one it could never be filled in.
 */
const spec: CrudSpec<Plan> = {
  id: 'p',
  title: { ar: 'خطط', en: 'Plans' },
  rows: plans,
  fields: [
    { key: 'name', label: { ar: 'الاسم', en: 'Name' }, required: true },
    { key: 'amount', label: 'Amount', type: 'number' },
    { key: 'status', label: 'Status', type: 'select', default: 'open', options: [{ v: 'open', l: 'Open' }] },
    {
      key: 'items',
      label: 'Items',
      type: 'lines',
      required: true,
      cols: [{ key: 'qty', label: 'Qty', type: 'number' }],
    },
    { key: 'secret', label: 'Secret', required: true, default: 'kept', hidden: () => true },
  ],
  columns: [
    { key: 'name', label: 'Name' },
    { key: 'amount', label: 'Amount', type: 'money', total: 'sum' },
  ],
  searchKeys: ['number', 'name'],
  statusKey: 'status',
  statusOptions: [{ v: 'open', l: { ar: 'مفتوحة', en: 'Open' } }],
  onSave: async () => true,
}

// The type check refuses whatever names no field of the record.
void ({
  // @ts-expect-error
  fields: [{ key: 'nmae', label: 'Name' }],
  // @ts-expect-error
  columns: [{ key: 'nmae', label: 'Name' }],
  // @ts-expect-error
  searchKeys: ['nmae'],
  // @ts-expect-error
  statusKey: 'stauts',
} satisfies Partial<CrudSpec<Plan>>)

/**
 * `t` gives back the key itself, which is why a text such as "ss_loading" is expected below.
 */
const inEnglish = (children: ReactNode) => (
  <LanguageContext value={{ lang: 'en', dir: 'ltr', t: key => key, tryText: text => text }}>{children}</LanguageContext>
)
/**
 * `changes` replaces whole properties: other `fields` take the place of the shared ones and aren't
 * merged with them.
 */
const show = (changes: Partial<CrudSpec<Plan>> = {}) => render(inEnglish(<CrudListScreen {...spec} {...changes} />))
/**
 * Drops the heading row and joins the cells with bars. A totals row or a notice in the table
 * counts as a line too.
 */
const listed = () =>
  within(screen.getByRole('table'))
    .getAllByRole('row')
    .slice(1)
    .map(row => [...row.children].map(cell => cell.textContent).join('|'))
/** An answer of the server that comes when the test says so. */
function answerLater() {
  // Does nothing until the first call; afterwards it settles the latest call only, as each call
  // puts its own resolver here.
  let answer: (result: unknown) => void = () => {}
  const call = vi.fn(() => new Promise<unknown>(resolve => (answer = resolve)))
  // `act` lets the updates that follow from the answer finish before the test goes on.
  return { call, answer: (result: unknown) => act(async () => answer(result)) }
}

afterEach(() => vi.restoreAllMocks())

test('search and status narrow the list, also the printed one', async () => {
  // The window of an empty frame stands in for the one that printing opens, so its document can be
  // read afterwards.
  const opened = document.body.appendChild(document.createElement('iframe')).contentWindow
  vi.spyOn(window, 'open').mockReturnValue(opened)
  show({ exportName: 'plans', filters: [['Year', 2026]] })
  // A missing amount shows as a dash and adds nothing: 10 + 20.5 gives 30.50, though three rows
  // are counted.
  expect(listed()).toEqual(['Ali|10.00', 'The invoice|20.50', '—|—', 'Total (3)|30.50'])
  // The spaces around the text don't count, nor does case: "inv" is in INV-1 and in "The invoice".
  type('p-search', ' inv ')
  expect(listed()).toEqual(['Ali|10.00', 'The invoice|20.50', 'Total (2)|30.50'])
  type('p-status', 'open')
  expect(listed()).toEqual(['Ali|10.00', 'Total (1)|10.00'])

  await act(async () => click('p-print'))
  const cells = (selector: string) => [...opened!.document.querySelectorAll(selector)].map(cell => cell.textContent)
  // Paper repeats the search as it was typed, with its spaces.
  expect(cells('.flt span')).toEqual(['Year: 2026', 'Status: Open', 'Search:  inv '])
  // The printed rows begin with a running number, so the total has an empty cell under it.
  expect(cells('tbody td')).toEqual(['1', 'Ali', '10.00', '', 'Total (1)', '10.00'])

  // With no row left the totals row goes as well.
  type('p-search', 'nobody')
  expect(listed()).toEqual(['Nothing matches.'])
})

test('an empty register says what belongs there and offers to add the first; a search without a match does neither', () => {
  show({ rows: [], belongs: 'Plans for the year', newLabel: 'New plan' })
  expect(listed()).toEqual(['No records yet.Plans for the yearNew plan'])
  click('p-first')
  expect(screen.getByTestId('p-form')).toBeTruthy()
  // Both renders use the same test ids, so the first must be gone before the second.
  cleanup()
  show({ belongs: 'Plans for the year' })
  type('p-search', 'nobody')
  expect(listed()).toEqual(['Nothing matches.'])
})

test('a click on a row edits it, where it may be edited', () => {
  // Only open plans may be edited, so the same click on "The invoice", which is done, opens no
  // form.
  const edit = { key: 'edit', label: 'Edit', show: (plan: Plan) => plan.status === 'open' }
  show({ rowActions: [{ ...edit, onClick: (_, form) => form.edit() }] })
  fireEvent.click(screen.getByText('The invoice'))
  expect(screen.queryByTestId('p-form')).toBeNull()
  fireEvent.click(screen.getByText('Ali'))
  expect(screen.getByTestId('p-f-name')).toHaveProperty('value', 'Ali')
})

/**
 * Holds the rows in state, so that a decision or a deletion really changes the list, and with it
 * which buttons exist.
 */
function Decisions() {
  const [rows, setRows] = useState(plans.map(plan => ({ ...plan, name: `Plan ${plan.id}`, status: 'open' })))
  // An approved plan is no longer open, so its own button vanishes and the focus has to go
  // elsewhere.
  const approve = ({ id }: Plan) => setRows(rows.map(row => (row.id === id ? { ...row, status: 'done' } : row)))
  const isOpen = ({ status }: Plan) => status === 'open'
  return (
    <CrudListScreen
      {...spec}
      rows={rows}
      rowActions={[{ key: 'approve', label: 'Approve', asks: true, show: isOpen, onClick: approve }]}
      onDelete={async ({ id }) => setRows(rows.filter(row => row.id !== id))}
    />
  )
}

test('buttons say whose they are, and the next record has the focus once one is decided or gone', async () => {
  render(inEnglish(<Decisions />))
  /** Presses what answers the question of a button, which comes last. */
  const press = async (name: string) => {
    // Hidden buttons are included, and the last of a name is taken, since the button that opens a
    // question can share its name with the one that answers it.
    const button = screen.getAllByRole('button', { name, hidden: true }).at(-1)
    // `click()` doesn't move the focus by itself, as a press by a user would.
    button?.focus()
    await act(async () => button?.click())
  }
  const inFocus = (name: string) =>
    waitFor(() => expect(document.activeElement).toBe(screen.getByRole('button', { name })))
  // Plan 2 stays listed but loses its button, so the focus goes on to the next plan that has one.
  await press('Approve Plan 2')
  await inFocus('Approve Plan 3')
  // This confirms a deletion: the whole row of Plan 1 goes, and the focus lands on the same kind
  // of button in the next row.
  await press('Confirm Plan 1')
  await inFocus('Delete Plan 2')
})

test('the form closes only when the record was saved, and keeps what was typed until then', async () => {
  const save = answerLater()
  show({ onSave: save.call, validate: ({ name }) => (name === 'Bad' ? 'Not this one' : null) })
  click('p-new')
  const error = () => screen.getByTestId('p-error').textContent

  // Nothing is entered yet. Of the required fields, the first is named and gets the focus.
  click('p-save')
  expect(error()).toBe('Fill in: Name')
  expect(document.activeElement).toBe(screen.getByTestId('p-f-name'))
  // `validate` would refuse this name, but the missing lines are told first.
  type('p-f-name', 'Bad')
  click('p-save')
  expect(error()).toBe('Fill in: Items')
  click('rec-addline-items')
  type('rec-line-items-0-qty', '2')
  click('p-save')
  expect(error()).toBe('Not this one')
  expect(save.call).not.toHaveBeenCalled()

  // A second press and Escape while the save is under way neither save twice nor close the form.
  type('p-f-name', 'New')
  click('p-save')
  click('p-save')
  fireEvent.keyDown(document, { key: 'Escape' })
  // An amount left empty becomes null, the typed "2" the number 2, and the hidden field keeps its
  // default.
  const record = { name: 'New', amount: null, status: 'open', items: [{ qty: 2 }], secret: 'kept' }
  expect(save.call.mock.calls).toEqual([[record, undefined, expect.anything()]])
  // What table sources answer when nothing was saved.
  await save.answer(null)
  expect(screen.getByTestId('p-f-name')).toHaveProperty('value', 'New')

  // Zero is an amount and not a missing one, so it must not turn into null.
  type('p-f-amount', '0')
  click('p-save')
  expect(save.call).toHaveBeenLastCalledWith({ ...record, amount: 0 }, undefined, expect.anything())
  const told: string[] = []
  const stop = onToast(({ message }) => told.push(message))
  // The answer holds only an id, so the name in the message has to come from what was entered.
  await save.answer({ id: '4' })
  stop()
  expect(screen.queryByTestId('p-form')).toBeNull()
  expect(told).toEqual([expect.stringContaining('New')])
})

// Thousands separators, Arabic digits and brackets for a negative are understood. A sign or a
// point alone is refused.
test.each([
  ['1,234.50', 1234.5],
  ['-٥٫٥', -5.5],
  ['(500)', -500],
  ['-', 'Amount: Enter a number'],
  ['.', 'Amount: Enter a number'],
])('an amount entered as "%s" gives %s', (entered, expected) => {
  const onSave = vi.fn(async (_: FormValues) => true)
  show({ onSave, fields: [{ key: 'amount', label: 'Amount', type: 'number' }] })
  click('p-new')
  type('p-f-amount', entered)
  click('p-save')
  // Gives the error if one shows, otherwise the saved amount, so one table can hold both outcomes.
  expect(screen.queryByTestId('p-error')?.textContent ?? onSave.mock.lastCall?.[0].amount).toBe(expected)
})

test('a form calls the owner by the language of the page, and keeps the one word that records have', () => {
  const onSave = vi.fn(async (_: FormValues) => true)
  show({ onSave, fields: [{ key: 'name', label: 'Assigned to', type: 'person', default: OWNER_NAME }] })
  click('p-new')
  expect(screen.getByTestId('p-f-name')).toHaveProperty('value', 'Owner')
  click('p-save')
  expect(onSave.mock.lastCall?.[0].name).toBe(OWNER_NAME)
})

// Spaces and case are ignored for the owner, but the whole text must match, and only in a field
// for a person.
test.each([
  ['person', ' owner ', OWNER_NAME],
  ['person', 'Owner’s son', 'Owner’s son'],
  ['text', 'Owner', 'Owner'],
] as const)('in a field for a %s "%s" is stored as "%s"', (kind, typed, stored) => {
  const onSave = vi.fn(async (_: FormValues) => true)
  show({ onSave, fields: [{ key: 'name', label: 'Assigned to', type: kind }] })
  click('p-new')
  type('p-f-name', typed)
  click('p-save')
  expect(onSave.mock.lastCall?.[0].name).toBe(stored)
})

test('an action edits its row, and fields that are settled stay', () => {
  // The lock applies only to a record that exists, so the form has to be opened through the row's
  // action.
  const fields = spec.fields.map(field => ({ ...field, readOnlyOnEdit: true }))
  show({
    fields,
    rowActions: [{ key: 'edit', label: 'Edit', show: row => row.id === '1', onClick: (_, form) => form.edit() }],
  })
  expect(screen.queryByTestId('p-edit-2')).toBeNull()
  click('p-edit-1')
  // The two kinds of control lock differently: a text box is read-only, a select disabled.
  expect(screen.getByTestId('p-f-name')).toMatchObject({ value: 'Ali', readOnly: true })
  expect(screen.getByTestId('p-f-status')).toMatchObject({ value: 'open', disabled: true })
})

test('a record is deleted once, by what its button asks, and can be deleted later when that failed', async () => {
  const remove = answerLater()
  show({ onDelete: remove.call, canDelete: row => row.id !== '3' })
  expect(screen.queryByTestId('p-del-3')).toBeNull()
  click('p-del-2')
  expect(remove.call).not.toHaveBeenCalled()

  // The second press comes while the first deletion is still unanswered, and must not send
  // another.
  click('p-delconfirm-2')
  click('p-delconfirm-2')
  expect(remove.call.mock.calls).toEqual([[plans[1]]])
  // False means that nothing was deleted, so the row stays and the same button works again.
  await remove.answer(false)
  click('p-delconfirm-2')
  expect(remove.call).toHaveBeenCalledTimes(2)
  await remove.answer(true)
})

test('a choice fills other fields, and a line shows no choice that nobody made', () => {
  const options = [
    { v: 5, l: 'Five' },
    { v: 6, l: 'Six' },
  ]
  // Returns what the choice fills in on the same line.
  const onPick = vi.fn(() => ({ qty: 1 }))
  const onSave = vi.fn(async () => true)
  show({
    onSave,
    fields: [
      {
        key: 'item',
        label: 'Item',
        type: 'select',
        options,
        // Fills another field at once, without a promise, so the form needn't wait before it is
        // saved.
        onChange: (item, fill) => fill({ name: `No. ${item}` }),
        stored: false,
      },
      { key: 'name', label: 'Name' },
      {
        key: 'items',
        label: 'Lines',
        type: 'lines',
        cols: [
          { key: 'item', label: 'Item', type: 'select', options, onPick },
          { key: 'qty', label: 'Qty', type: 'number' },
        ],
      },
    ],
  })
  click('p-new')
  type('p-f-item', '6')
  expect(screen.getByTestId('p-f-name')).toHaveProperty('value', 'No. 6')

  // A new line starts on the empty choice. Showing "Five" at once would look chosen while nothing
  // is stored.
  click('rec-addline-items')
  expect(screen.getByTestId('rec-line-items-0-item')).toHaveProperty('value', '')
  type('rec-line-items-0-item', '5')
  // The value is the number 5 and not the text of the select, and the line passed along already
  // holds it.
  expect(onPick).toHaveBeenCalledWith(5, { item: 5, qty: '' })
  expect(screen.getByTestId('rec-line-items-0-qty')).toHaveProperty('value', '1')

  click('p-save')
  // `item` isn't stored, so the record lacks it, while the third argument still has it as 6.
  const record = { name: 'No. 6', items: [{ item: 5, qty: 1 }] }
  expect(onSave).toHaveBeenCalledWith(record, undefined, { ...record, item: 6 })
})

// One case for each kind of control, since each reports its entry in its own way; the last two
// must give a boolean and a number.
test.each([
  ['text', 'a', 'a'],
  ['textarea', 'a', 'a'],
  ['tel', '05', '05'],
  ['number', '5', '5'],
  ['date', '2026-03-31', '2026-03-31'],
  ['yes_no', 'true', true],
  ['select', '5', 5],
] as const)('a form is saved with what follows from its %s, and not before', async (kind, typed, entered) => {
  const server = answerLater()
  const onSave = vi.fn(async () => true)
  show({
    onSave,
    fields: [
      {
        key: 'entry',
        label: 'Entry',
        type: kind,
        options: [{ v: 5, l: 'Five' }],
        stored: false,
        // The function form of `fill` reads the name as it is once the server has answered, and
        // adds to it.
        async onChange(value, fill) {
          const name = await server.call()
          fill(now => ({ name: `${now.name}${name} ${value}` }))
        },
      },
      { key: 'name', label: 'Name', default: 'From ' },
    ],
  })
  click('p-new')
  type('p-f-entry', typed)
  // The answer is still out, so this press must not save a name that lacks its second half.
  click('p-save')
  expect(onSave).not.toHaveBeenCalled()
  await server.answer('server')
  click('p-save')
  expect(onSave).toHaveBeenCalledWith({ name: `From server ${entered}` }, undefined, expect.anything())
})

test('without its tables a register only tells which migration makes them', () => {
  show({ notEnabled: true, sqlFile: '2026_plans.sql', banner: <p>Read this</p> })
  expect(screen.getByTestId('p-notenabled').textContent).toContain('then reload: 2026_plans.sql')
  expect(screen.getByText('Read this')).toBeTruthy()
  // Null here means that both are absent: the table is only looked for when there is no button.
  expect(screen.queryByTestId('p-new') ?? screen.queryByRole('table')).toBeNull()
})

test('records that are on their way, or could not be read, never look like none', () => {
  const kpis = [{ id: 'all', icon: Circle, label: 'All', value: 0 }]
  const onRetry = vi.fn()
  // Even with a way to retry, loading comes first, and the figure 0 shows as a dash because nobody
  // knows it yet.
  show({ rows: [], kpis, loading: true, onRetry })
  expect(listed()).toEqual(['ss_loading'])
  expect(screen.getByTestId('dash-kpi-all').textContent).toBe('All—')
  cleanup()
  // No rows, no loading and a way to retry: this is read as a failure, not as an empty register.
  show({ rows: [], kpis, onRetry })
  click('p-retry')
  expect(onRetry).toHaveBeenCalledTimes(1)
  cleanup()
  // A write that failed says nothing about the rows that are there.
  show({ onRetry })
  // Three plans and the totals row. With rows at hand the list stays as it is.
  expect(listed()).toHaveLength(4)
})

test('what only the server holds whole is sought there, and shown as it comes', () => {
  const onSought = vi.fn()
  // No plan matches this text, so a search on the page itself would leave nothing to show.
  const sought = { query: 'nobody', status: 'all' }
  const server = {
    size: 2,
    total: 5,
    page: 1,
    setPage: vi.fn(),
    totals: { amount: 99 },
    readAll: vi.fn(),
    sought,
    onSought,
  }
  show({ server })
  expect(screen.getAllByTestId(/^p-row-/)).toHaveLength(plans.length)
  // The server's sum over all pages is shown, not the 30.50 of the rows at hand.
  expect(screen.getByTestId('p-totals').textContent).toContain('99.00')
  type('p-search', 'Ali')
  type('p-status', 'open')
  // Each change reports the whole search. The mock never passes the first one back, so the second
  // call still carries the old query.
  expect(onSought.mock.calls).toEqual([[{ ...sought, query: 'Ali' }], [{ ...sought, status: 'open' }]])
})
