/*
 * A page that shows where scanned text ends up while different things have the focus. Till listens
 * for scans, and its fields, buttons and dialogs record what reaches them. All of it is printed as
 * JSON in one output element, so a test can compare the whole state at once. While the picker is
 * open, a second listener is mounted beside the first.
 */
import { useState } from 'react'
import { createRoot } from 'react-dom/client'
import { Modal } from '../../src/foundation/kit/dialogs/Modal'
import { APP_DICTIONARY } from '../../src/foundation/text/dictionary'
import { LanguageProvider } from '../../src/foundation/text/LanguageProvider'
import { installLatinDigits } from '../../src/foundation/text/latinDigits'
import { useScanner } from '../../src/pos/devices/useScanner'

/** Stands for the picker of a serial number, which takes scans itself. */
function Picker({ onPick }: { onPick: (text: string) => void }) {
  // Listens for as long as the component is mounted. It draws nothing, so the focus stays where it
  // was.
  useScanner(onPick)
  return null
}

/** The fields and buttons that can have the focus while something is scanned. */
function Till() {
  const [scans, setScans] = useState<string[]>([])
  const [dialog, setDialog] = useState('')
  const [texts, setTexts] = useState<Record<string, string>>({ number: '2', select: 'amount' })
  const [changes, setChanges] = useState(0)
  const [presses, setPresses] = useState<string[]>([])
  const [ready, setReady] = useState(true)
  // The callback holds the scans of its own render. If the hook went on calling an older one,
  // earlier scans would vanish from the list.
  useScanner(text => setScans([...scans, text]), ready)

  const controlled = (name: string) => ({
    id: name,
    value: texts[name] ?? '',
    // Counts changes apart from the text, so characters that were typed into a field and then
    // taken out again still leave a trace.
    onChange: ({ target }: { target: { value: string } }) => {
      setChanges(changes + 1)
      setTexts({ ...texts, [name]: target.value })
    },
    // Notes an Enter that reaches the field together with the text it held at that moment. Pressed
    // in the untouched number field, it gives "number=2".
    onKeyDown: ({ key }: { key: string }) =>
      key === 'Enter' && setPresses([...presses, `${name}=${texts[name] ?? ''}`]),
  })

  return (
    <>
      <output>{JSON.stringify({ scans, texts, changes, presses })}</output>
      <input {...controlled('text')} />
      <button type="button" id="button" onClick={() => setPresses([...presses, 'button'])} />
      <button type="button" id="open" onClick={() => setDialog('fields')} />
      <button type="button" id="pick" onClick={() => setDialog('picker')} />
      <button type="button" id="busy" onClick={() => setReady(!ready)} />
      <Modal open={dialog === 'fields'} title="Payment" onClose={() => setDialog('')}>
        <form onSubmit={() => setPresses([...presses, 'submit'])}>
          <input {...controlled('number')} type="number" />
          <input {...controlled('password')} type="password" />
          <textarea {...controlled('long')} />
          <select {...controlled('select')}>
            <option value="amount">SAR</option>
            <option value="percent">% of it</option>
          </select>
        </form>
      </Modal>
      {dialog === 'picker' && (
        <Picker
          onPick={text => {
            // The prefix tells a scan taken by the picker from one that Till's own listener
            // received.
            setScans([...scans, `picked ${text}`])
            // Closing unmounts the picker and its listener with it, so it takes one scan each time
            // it is opened.
            setDialog('')
          }}
        />
      )}
    </>
  )
}

installLatinDigits()
createRoot(document.body).render(
  <LanguageProvider dictionary={APP_DICTIONARY}>
    <Till />
  </LanguageProvider>,
)
