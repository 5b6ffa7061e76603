/*
 * Lets somebody choose the part of a picture that becomes a portrait, and gives it back as a JPEG.
 * The file is loaded into an image, and an effect draws it on the canvas whenever the image, the
 * zoom or the focus changes. Dragging and the sliders both write to that one view, so they stay in
 * step. Confirming reads the canvas itself, so what is saved is what was last drawn.
 */
import { RotateCcw } from 'lucide-react'
import { type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { hrText } from '../texts'
import { CROP_SIZE, clamp01, cropGeometry, drawCrop } from './photoCrop'

interface PhotoCropDialogProps {
  file: File
  /** Gets the portrait as a JPEG data URL. */
  onConfirm: (photo: string) => void
  onCancel: () => void
}

/**
 * The focus runs from 0 to 1 on each axis, so 0.5 is the middle. This is both the view at the
 * start and what the reset button returns to.
 */
const UNCHANGED = { zoom: 1, focusX: 0.5, focusY: 0.5 }
const JPEG_QUALITY = 0.88

/** Frames an employee's portrait in a picture, by dragging, or by sliders. */
export function PhotoCropDialog({ file, onConfirm, onCancel }: PhotoCropDialogProps) {
  const { t, lang } = useLanguage()
  const { image, failed } = useImageOf(file)
  // Setting the view replaces the whole object, so every change has to pass zoom and both focus
  // values along.
  const [{ zoom, focusX, focusY }, setView] = useState(UNCHANGED)
  const canvas = useRef<HTMLCanvasElement>(null)
  // Where the pointer and the focus were when the drag began, or null between drags. It is a ref
  // because starting or ending a drag changes nothing on screen.
  const drag = useRef<{ x: number; y: number; focusX: number; focusY: number } | null>(null)

  useEffect(() => {
    const context = canvas.current?.getContext('2d')
    if (context && image) drawCrop(context, image, zoom, focusX, focusY)
  }, [image, zoom, focusX, focusY])

  function startDrag(event: PointerEvent<HTMLCanvasElement>) {
    if (!image) return
    // Keeps the moves coming to the canvas when the pointer leaves it in mid-drag.
    event.currentTarget.setPointerCapture(event.pointerId)
    drag.current = { x: event.clientX, y: event.clientY, focusX, focusY }
  }
  function move(event: PointerEvent<HTMLCanvasElement>) {
    // Moves are measured from the start of the drag and not from the last event, so rounding
    // doesn't add up, and going back to the start brings the old focus back.
    const start = drag.current
    if (!start || !image) return
    const { ox, oy } = cropGeometry(image, zoom)
    // The canvas may have more pixels than it takes up on screen. Were it 600 wide and shown at
    // 200, a move of 10 would count as 30. The one factor serves both directions, so CROP_SIZE has
    // to keep the 3:4 shape that the canvas is styled with.
    const pixels = CROP_SIZE.width / event.currentTarget.clientWidth
    // The picture follows the pointer, so the focus goes the other way: from 0.5, a move of 30
    // canvas pixels to the right with an ox of 120 gives 0.5 - 0.25 = 0.25. Where ox or oy is 0
    // there is nothing to shift, and the focus stays instead of being divided by zero.
    setView({
      zoom,
      focusX: ox > 0 ? clamp01(start.focusX - ((event.clientX - start.x) * pixels) / ox) : focusX,
      focusY: oy > 0 ? clamp01(start.focusY - ((event.clientY - start.y) * pixels) / oy) : focusY,
    })
  }
  // Serves a cancelled pointer as well as a lifted one. Without it, a mouse merely passing over
  // the canvas would go on shifting the picture.
  const endDrag = () => {
    drag.current = null
  }

  // The focus sliders work in whole percents, the view in fractions. A dragged focus of 0.337
  // shows as 34% but stays exact until its slider is moved.
  return (
    <Modal open title={t('photo_crop_title')} onClose={onCancel}>
      <div data-testid="crop-modal" className="grid justify-items-center gap-3">
        <p className="text-sm text-slate-600">{t('photo_crop_hint')}</p>
        {failed && (
          <Notice tone="risk" role="alert" testId="crop-error">
            {t('photo_load_error')}
          </Notice>
        )}
        <div className="relative w-56.25 overflow-hidden rounded-xl border border-slate-300">
          <canvas
            ref={canvas}
            data-testid="crop-canvas"
            width={CROP_SIZE.width}
            height={CROP_SIZE.height}
            onPointerDown={startDrag}
            onPointerMove={move}
            onPointerUp={endDrag}
            onPointerCancel={endDrag}
            className="block aspect-3/4 w-full cursor-grab touch-none active:cursor-grabbing"
          />
          <span aria-hidden className="pointer-events-none absolute inset-0 grid grid-cols-3 grid-rows-3">
            {THIRDS.map(third => (
              <span key={third} className="border border-white/35" />
            ))}
          </span>
          {!image && !failed && (
            <span className="absolute inset-0 grid place-content-center bg-white">
              <ScreenLoading />
            </span>
          )}
        </div>
        <div dir="ltr" className="grid w-full gap-2">
          <Slider
            testId="crop-zoom"
            label={t('photo_zoom')}
            min={1}
            max={3}
            step={0.01}
            value={zoom}
            shown={`${zoom.toFixed(2)}×`}
            onChange={value => setView({ zoom: value, focusX, focusY })}
          />
          <Slider
            testId="crop-fx"
            label={t('photo_focus_x')}
            min={0}
            max={100}
            step={1}
            value={Math.round(focusX * 100)}
            shown={`${Math.round(focusX * 100)}%`}
            onChange={value => setView({ zoom, focusX: value / 100, focusY })}
          />
          <Slider
            testId="crop-fy"
            label={t('photo_focus_y')}
            min={0}
            max={100}
            step={1}
            value={Math.round(focusY * 100)}
            shown={`${Math.round(focusY * 100)}%`}
            onChange={value => setView({ zoom, focusX, focusY: value / 100 })}
          />
        </div>
        <div className="flex flex-wrap justify-center gap-2">
          <button
            type="button"
            data-testid="crop-confirm"
            disabled={!image}
            onClick={() => canvas.current && onConfirm(canvas.current.toDataURL('image/jpeg', JPEG_QUALITY))}
            className={primaryBtnCls}
          >
            {t('photo_crop_confirm')}
          </button>
          <button type="button" data-testid="crop-reset" onClick={() => setView(UNCHANGED)} className={secondaryBtnCls}>
            <RotateCcw aria-hidden className="size-4" />
            {hrText(lang, 'photo_reset')}
          </button>
          <button type="button" data-testid="crop-cancel" onClick={onCancel} className={secondaryBtnCls}>
            {t('cancel')}
          </button>
        </div>
      </div>
    </Modal>
  )
}

/**
 * One number for each cell of the three by three grid laid over the picture. It is read only on
 * rendering, so it may stand below the component.
 */
const THIRDS = Array.from({ length: 9 }, (_, place) => place)

interface SliderProps {
  testId: string
  label: ReactNode
  min: number
  max: number
  step: number
  value: number
  shown: string
  onChange: (value: number) => void
}

/**
 * Whatever isn't named here, which is min, max, step and value, goes straight to the input. The
 * change is reported as a number, since the callers divide it or format it with toFixed.
 */
const Slider = ({ testId, label, shown, onChange, ...range }: SliderProps) => (
  <label className="grid grid-cols-[8rem_1fr_3rem] items-center gap-3 text-sm text-slate-700">
    <span>{label}</span>
    <input
      {...range}
      type="range"
      data-testid={testId}
      onChange={({ target }) => onChange(target.valueAsNumber)}
      className="accent-brand"
    />
    <span className="text-right tabular-nums">{shown}</span>
  </label>
)

/** A picked file as a picture that can be drawn. */
function useImageOf(file: File) {
  // Undefined until a file has been read, and an image of null means that it couldn't be. The file
  // is kept with the result to tell whose it is.
  const [loaded, setLoaded] = useState<{ file: File; image: HTMLImageElement | null }>()
  useEffect(() => {
    const image = new Image()
    image.onload = () => setLoaded({ file, image })
    image.onerror = () => setLoaded({ file, image: null })
    // Set after the handlers, so that neither event can be missed.
    image.src = URL.createObjectURL(file)
    // Runs when the file changes or the dialog goes. A late event of the old picture then sets
    // nothing, and the browser can let go of the file that the object URL held.
    return () => {
      image.onload = null
      image.onerror = null
      URL.revokeObjectURL(image.src)
    }
  }, [file])
  // Right after a change of file the state still holds the former picture. Comparing the files
  // makes that count as loading, instead of showing the wrong person.
  const known = loaded?.file === file ? loaded : undefined
  return { image: known?.image ?? null, failed: known?.image === null }
}
