import { useState } from 'react'
import { ltr } from '../../foundation/text/ltr'
import { CARD, FIELD, SECONDARY } from '../pieces'
import type { Status } from '../StatusMessage'
import { imageFiles, pdfFiles } from './scanFiles'
import { type ExportFile, saveFilesToPhone, sendFilesToWhatsApp, shareFiles } from './shareFiles'
import { normalizeWhatsAppNumber, recentNumbers, rememberNumber } from './whatsAppNumbers'

interface ScanExportPanelProps {
  document: { name: string; pages: readonly Blob[] }
  busy: boolean
  setBusy: (busy: boolean) => void
  setMessage: (message: Status | null) => void
}

/** The ways out of the phone for a document. None leads through the company's servers. */
export function ScanExportPanel({ document, busy, setBusy, setMessage }: ScanExportPanelProps) {
  const [number, setNumber] = useState('')
  const [recent, setRecent] = useState(recentNumbers)

  async function run(work: () => Promise<Status | 'saved' | 'shared'>) {
    setBusy(true)
    setMessage(null)
    try {
      const result = await work()
      if (result === 'saved') setMessage({ ok: true, text: 'نُزِّل الملف إلى هاتفك.' })
      else if (result !== 'shared') setMessage(result)
    } catch {
      setMessage({ ok: false, text: 'تعذّر إنشاء الملف.' })
    } finally {
      setBusy(false)
    }
  }

  const save = (files: () => Promise<ExportFile[]>, saved: string, refused: string) =>
    run(async () => {
      const place = await saveFilesToPhone(await files())
      return place ? { ok: true, text: `${saved}${place}` } : { ok: false, text: refused }
    })

  function send(files: () => Promise<ExportFile[]>) {
    const receiver = normalizeWhatsAppNumber(number)
    if (!receiver) {
      return setMessage({
        ok: false,
        text: 'اكتب رقم واتساب صحيحًا (مثال 0551234567 أو رقم دولي مع رمز الدولة).',
      })
    }
    setRecent(rememberNumber(receiver))
    run(async () => {
      const result = await sendFilesToWhatsApp(await files(), receiver)
      return result === 'chat' ? { ok: true, text: 'فُتحت محادثة واتساب مع المستند، اضغط إرسال.' } : result
    })
  }

  const pdf = () => pdfFiles(document)
  const images = () => imageFiles(document)
  const button = (name: string, onClick: () => void, testId?: string) => (
    <button type="button" data-testid={testId} disabled={busy} onClick={onClick} className={SECONDARY}>
      {name}
    </button>
  )
  return (
    <>
      <section className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-2">
        {button('تصدير PDF (مشاركة)', () => run(async () => shareFiles(await pdf())), 'export-pdf')}
        {button('كصور', () => run(async () => shareFiles(await images())))}
        {button('حفظ PDF في الهاتف', () =>
          save(
            pdf,
            'حُفظ PDF في الهاتف: ',
            'منع أندرويد الحفظ المباشر. استخدم «تصدير PDF (مشاركة)» واختر «حفظ في الملفات».',
          ),
        )}
        {button('حفظ الصور', () =>
          save(images, 'حُفظت الصور في الهاتف: ', 'منع أندرويد الحفظ المباشر. استخدم «كصور (مشاركة)».'),
        )}
      </section>
      <section className={`${CARD} grid gap-3`}>
        <label className="grid gap-2 font-semibold">
          إرسال بالواتساب
          <input
            type="tel"
            dir="ltr"
            data-testid="whatsapp-number"
            placeholder={`05XXXXXXXX أو ${ltr('9665XXXXXXXX')}`}
            value={number}
            disabled={busy}
            onChange={event => setNumber(event.target.value)}
            className={`${FIELD} font-normal`}
          />
        </label>
        {recent.length > 0 && (
          <div dir="ltr" className="flex flex-wrap gap-2">
            {recent.map(known => (
              <button
                key={known}
                type="button"
                disabled={busy}
                onClick={() => setNumber(known)}
                className="min-h-11 rounded-full border border-brand-line px-3 text-sm text-brand-dark"
              >
                {known}
              </button>
            ))}
          </div>
        )}
        <div className="grid grid-cols-2 gap-2">
          {button('PDF', () => send(pdf), 'whatsapp-pdf')}
          {button('صور', () => send(images))}
        </div>
        <p className="text-xs leading-5 text-slate-600">يُرسل إلى الرقم الذي تكتبه أنت فقط، ولا يمر عبر خوادم الشركة.</p>
      </section>
    </>
  )
}
