/*
 * Turns a photo into a finished page in two stages: picking the paper's corners, then choosing
 * filter and rotation. The image work is done by a desk, opened for each photo and spoken to
 * through run: 'open' gives the bitmap to pick on, 'straighten' takes the corners, 'preview' shows
 * a look, and 'finish' yields the blob for onDone. PageEditor holds the desk, the corners and the
 * stage; EdgePicker and PageLooks report to it. A failure of opening, cutting or finishing ends in
 * a message that only offers to cancel.
 */
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { useBackGuard } from '../backGuard'
import { CARD, PRIMARY, SECONDARY } from '../pieces'
import { openImageDesk } from './imageDesk'
import { type Corner, type Corners, defaultCorners, SCAN_FILTERS, type ScanFilter } from './scanImage'

interface PageEditorProps {
  photo: Blob
  onDone: (page: Blob) => void
  onCancel: () => void
}

type Desk = ReturnType<typeof openImageDesk>

/** Makes a page of a photo: first its edges, then how it looks. */
export function PageEditor({ photo, onDone, onCancel }: PageEditorProps) {
  const [desk, setDesk] = useState<Desk | null>(null)
  const [shown, setShown] = useState<ImageBitmap | null>(null)
  const [corners, setCorners] = useState<Corners | null>(null)
  // Chooses the stage. The corners live beside it, so going back from the looks finds them as they
  // were set.
  const [isCut, setIsCut] = useState(false)
  const [busy, setBusy] = useState(false)
  const [failed, setFailed] = useState(false)

  useEffect(() => {
    const opened = openImageDesk()
    setDesk(opened)
    opened.run('open', photo).then(
      image => {
        setShown(image)
        setCorners(defaultCorners(image))
      },
      () => setFailed(true),
    )
    // Runs when the photo changes or the editor goes away, so no desk outlives its photo.
    return opened.close
  }, [photo])

  // Back undoes one stage at a time: from the looks to the corners, and from there out of the
  // editor.
  useBackGuard(() => {
    if (isCut) setIsCut(false)
    else onCancel()
    return true
  })

  // Runs one step with the main buttons disabled. The catch turns a rejection into the failure
  // view, so busy is released either way.
  async function work(step: () => Promise<void>) {
    setBusy(true)
    await step().catch(() => setFailed(true))
    setBusy(false)
  }

  const cancel = (
    <button type="button" onClick={onCancel} className={SECONDARY}>
      إلغاء
    </button>
  )
  if (failed) {
    return (
      <section role="alert" className={`${CARD} grid gap-3 text-center`}>
        تعذّرت قراءة الصورة.
        {cancel}
      </section>
    )
  }
  // The desk is set at once, but bitmap and corners arrive only when 'open' resolves.
  if (!desk || !shown || !corners) return <p className="p-10 text-center">...</p>
  if (isCut) {
    return (
      <PageLooks
        desk={desk}
        busy={busy}
        onBack={() => setIsCut(false)}
        onAdd={look => work(async () => onDone(await desk.run('finish', look)))}
      />
    )
  }
  return (
    <section className="grid gap-4">
      <h2 className="text-lg font-semibold">حدّد حواف الورقة</h2>
      <EdgePicker image={shown} corners={corners} onChange={setCorners} />
      <div className="grid grid-cols-[1fr_auto] gap-2">
        <button
          type="button"
          data-testid="scan-cut"
          disabled={busy}
          onClick={() =>
            work(async () => {
              await desk.run('straighten', corners)
              // Only after straightening has succeeded, because PageLooks asks the desk for a
              // preview as soon as it mounts.
              setIsCut(true)
            })
          }
          className={PRIMARY}
        >
          قص وتسوية
        </button>
        {cancel}
      </div>
    </section>
  )
}

interface EdgePickerProps {
  image: ImageBitmap
  corners: Corners
  onChange: (corners: Corners) => void
}

/**
 * By place, the same order as the corners: top left, top right, bottom right, bottom left. They
 * also serve as React keys, so they must differ.
 */
const CORNER_NAMES = ['أعلى اليسار', 'أعلى اليمين', 'أسفل اليمين', 'أسفل اليسار']

/**
 * Corners are kept in pixels of the image, not of the screen. The outline uses them directly
 * through the viewBox, and the handles turn them into percentages, so both fit at any display
 * size.
 */
function EdgePicker({ image, corners, onChange }: EdgePickerProps) {
  // The place of the corner under the finger. Zero is a valid place, so the test must be for null.
  const [held, setHeld] = useState<number | null>(null)
  const { width, height } = image
  const within = (value: number, limit: number) => Math.min(limit, Math.max(0, value))

  function move(event: PointerEvent<HTMLDivElement>) {
    if (held === null) return
    const box = event.currentTarget.getBoundingClientRect()
    // Scales from the screen to the image and clamps to its edges. For an image 3000 wide shown
    // 300 wide from left 20, clientX 170 gives 150 × 3000 / 300 = 1500, while clientX 10 gives
    // -100 and becomes 0.
    const corner: Corner = {
      x: within(((event.clientX - box.left) * width) / box.width, width),
      y: within(((event.clientY - box.top) * height) / box.height, height),
    }
    onChange(corners.map((known, place) => (place === held ? corner : known)) as Corners)
  }
  const letGo = () => setHeld(null)

  return (
    <div
      dir="ltr"
      onPointerMove={move}
      onPointerUp={letGo}
      onPointerLeave={letGo}
      className="relative touch-none select-none"
    >
      <Picture image={image} />
      <svg aria-hidden viewBox={`0 0 ${width} ${height}`} className="absolute inset-0 size-full">
        <polygon
          points={corners.map(({ x, y }) => `${x},${y}`).join(' ')}
          vectorEffect="non-scaling-stroke"
          className="fill-brand/10 stroke-brand stroke-2"
        />
      </svg>
      {corners.map(({ x, y }, place) => (
        <button
          key={CORNER_NAMES[place]}
          type="button"
          aria-label={CORNER_NAMES[place]}
          onPointerDown={event => {
            // The image goes on hearing of a finger that leaves the handle.
            event.currentTarget.parentElement?.setPointerCapture(event.pointerId)
            setHeld(place)
          }}
          style={{ left: `${(x / width) * 100}%`, top: `${(y / height) * 100}%` }}
          className="absolute size-11 -translate-1/2 touch-none rounded-full border-4 border-white bg-brand/70 shadow-lg"
        />
      ))}
    </div>
  )
}

interface PageLooksProps {
  desk: Desk
  busy: boolean
  onBack: () => void
  onAdd: (look: { filter: ScanFilter; turns: number }) => void
}

/**
 * Filter and turns live only as long as this stage: going back to the corners and cutting again
 * starts from 'enhance' without turns.
 */
function PageLooks({ desk, busy, onBack, onAdd }: PageLooksProps) {
  const [filter, setFilter] = useState<ScanFilter>('enhance')
  // Counts taps and is not wrapped round here, so five taps send 5 to the desk.
  const [turns, setTurns] = useState(0)
  const [image, setImage] = useState<ImageBitmap | null>(null)

  useEffect(() => {
    // Previews may resolve out of order when filters are tapped quickly; the flag lets only the
    // newest one be shown. A preview that fails leaves the earlier picture in place.
    let isLatest = true
    desk.run('preview', { filter, turns }).then(
      preview => isLatest && setImage(preview),
      () => {},
    )
    return () => {
      isLatest = false
    }
  }, [desk, filter, turns])

  return (
    <section className="grid gap-4">
      <h2 className="text-lg font-semibold">الفلتر والتدوير</h2>
      {image && <Picture image={image} />}
      <div className="flex flex-wrap gap-2">
        {(Object.keys(SCAN_FILTERS) as ScanFilter[]).map(key => (
          <button
            key={key}
            type="button"
            aria-pressed={key === filter}
            onClick={() => setFilter(key)}
            className={key === filter ? PRIMARY : SECONDARY}
          >
            {SCAN_FILTERS[key]}
          </button>
        ))}
        <button type="button" onClick={() => setTurns(turns + 1)} className={SECONDARY}>
          تدوير
        </button>
      </div>
      <div className="grid grid-cols-[1fr_auto] gap-2">
        <button
          type="button"
          data-testid="scan-add"
          disabled={busy}
          onClick={() => onAdd({ filter, turns })}
          className={PRIMARY}
        >
          إضافة الصفحة
        </button>
        <button type="button" onClick={onBack} className={SECONDARY}>
          رجوع للقص
        </button>
      </div>
    </section>
  )
}

/**
 * Draws the bitmap at its full pixel size and leaves the scaling to CSS. The key makes a fresh
 * canvas when the dimensions change, and the effect draws again for each new image, after the
 * canvas is in the page.
 */
function Picture({ image }: { image: ImageBitmap }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    canvas.current?.getContext('2d')?.drawImage(image, 0, 0)
  }, [image])
  return (
    <canvas
      key={`${image.width}×${image.height}`}
      ref={canvas}
      width={image.width}
      height={image.height}
      className="block w-full rounded-xl border border-slate-300"
    />
  )
}
