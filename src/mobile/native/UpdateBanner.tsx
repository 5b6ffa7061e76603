/*
 * Shows the offer of a newer app in one of two shapes. Without package details, as in a browser,
 * it is a single button that loads the page anew. With them, in the Android app, it is a card with
 * version and notes, whose lower part follows the stage of the update. The banner holds no state:
 * its buttons call `apply`, and the changed `upd` comes back as a prop.
 */
import { LoaderCircle, ShieldCheck } from 'lucide-react'
import { primaryBtnCls } from '../../foundation/kit/theme'
import type { AppUpdate } from './appUpdate'

/** It stands first on the page, below the phone's own bar. */
const PLACE = 'm-3 mt-[max(0.75rem,env(safe-area-inset-top))]'

/** Offers the newer app. */
export function UpdateBanner({ upd }: { upd: AppUpdate }) {
  const { info, mine, apply } = upd
  if (!info) {
    return (
      <button
        type="button"
        data-testid="update-banner"
        onClick={apply}
        className={`${primaryBtnCls} ${PLACE} leading-6`}
      >
        يوجد إصدار جديد من التطبيق — اضغط للتحديث (بياناتك ورسائلك محفوظة)
      </button>
    )
  }
  return (
    <section
      role="status"
      data-testid="update-banner"
      className={`${PLACE} grid gap-3 rounded-xl border border-brand/25 bg-white p-4 text-sm leading-6 text-slate-700`}
    >
      <h2 data-testid="update-title" className="font-semibold text-slate-900">
        {`تحديث جديد رقم ${info.versionCode} (الإصدار ${info.versionName})`}
        {mine?.build ? ` — إصدارك الحالي ${mine.build}` : ''}
      </h2>
      {info.notes && (
        <p data-testid="update-notes" className="whitespace-pre-line">
          {info.notes}
        </p>
      )}
      <UpdateStage upd={upd} />
      <p className="flex gap-2 text-xs text-slate-600">
        <ShieldCheck aria-hidden className="size-4 shrink-0" />
        يُتحقق من سلامة الملف قبل التثبيت، ولا يُحذف أي شيء من بياناتك.
      </p>
    </section>
  )
}

/**
 * A press leads from idle to downloading, and from there to installing, permission or failed. The
 * last two offer the button again.
 */
function UpdateStage({ upd: { stage, pct, apply } }: { upd: AppUpdate }) {
  switch (stage) {
    // Stays in this stage when the package has no digest, since `apply` then only opens the
    // download page.
    case 'idle':
      return (
        <button type="button" data-testid="update-go" onClick={apply} className={primaryBtnCls}>
          حدّث التطبيق الآن
        </button>
      )
    // Has no button; `apply` ignores calls during a download anyway. The bar takes the exact
    // percentage and the text a rounded one, so 41.6 reads as 42%.
    case 'downloading':
      return (
        <div className="grid gap-2">
          <progress
            aria-label="تقدم التنزيل"
            value={pct}
            max={100}
            className="h-2 w-full appearance-none overflow-hidden rounded-full [&::-webkit-progress-bar]:bg-brand-soft [&::-webkit-progress-value]:bg-brand"
          />
          <p data-testid="update-pct" className="flex items-center gap-2">
            <LoaderCircle aria-hidden className="size-4 motion-safe:animate-spin" />
            {`جارٍ التنزيل ${Math.round(pct)}%`}
          </p>
        </div>
      )
    // The phone's own dialog has taken over, so there is nothing left to press here.
    case 'installing':
      return (
        <p data-testid="update-installing">
          اضغط «تثبيت» في نافذة أندرويد، ثم افتح التطبيق مجددًا. حضورك وملاحظاتك ومحادثاتك محفوظة.
        </p>
      )
    // The package was downloaded, but the phone doesn't yet let this app install. Trying again
    // runs the whole of `apply`, download included.
    case 'permission':
      return (
        <>
          <p data-testid="update-perm">
            فعّل «السماح بالتثبيت من هذا التطبيق» في الشاشة التي فُتحت، ثم ارجع واضغط تحديث.
          </p>
          <button type="button" onClick={apply} className={primaryBtnCls}>
            حاولت التفعيل — أعد المحاولة
          </button>
        </>
      )
    // Any error on the way ends here, from the plugin, the download or the start of the
    // installation.
    case 'failed':
      return (
        <>
          <p data-testid="update-failed">تعذّر التنزيل. تأكد من الإنترنت وأعد المحاولة.</p>
          <button type="button" onClick={apply} className={primaryBtnCls}>
            إعادة المحاولة
          </button>
        </>
      )
  }
}
