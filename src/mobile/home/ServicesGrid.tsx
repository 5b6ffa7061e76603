import type { EmployeeHome } from '../employeeHome'
import { NewsCount } from '../frame'
import type { Go } from '../serviceProps'
import { type ServiceTileData, serviceTiles } from './serviceTiles'

/** All services. */
export const ServicesGrid = ({ home, go }: { home: EmployeeHome; go: Go }) => (
  <>
    <h2 className="font-semibold">كل ما تحتاجه في مكان واحد</h2>
    <Tiles tiles={serviceTiles(home)} go={go} />
  </>
)

const SHORTCUTS = ['myday', 'req', 'scan', 'notes', 'voice', 'dir', 'feed:news', 'feed:meetings']

/** What one opens every day, on the first page. */
export const Shortcuts = ({ home, go }: { home: EmployeeHome; go: Go }) => (
  <section className="grid grid-cols-1 gap-2">
    <h2 className="font-semibold">اختصارات سريعة</h2>
    <Tiles tiles={serviceTiles(home).filter(({ key }) => SHORTCUTS.includes(key))} go={go} />
  </section>
)

const Tiles = ({ tiles, go }: { tiles: ServiceTileData[]; go: Go }) => (
  <ul className="grid grid-cols-[repeat(auto-fill,minmax(5.5rem,1fr))] gap-2">
    {tiles.map(({ key, name, Icon, colour, count = 0 }) => (
      <li key={key}>
        <button
          type="button"
          data-testid={`tile-${key}`}
          onClick={() => go(key)}
          className="relative grid h-full w-full content-start justify-items-center gap-2 rounded-2xl border border-slate-200 bg-white px-1 py-3 text-center text-xs leading-4 wrap-break-word"
        >
          <span style={{ background: colour }} className="grid size-11 place-content-center rounded-xl text-white">
            <Icon aria-hidden className="size-5" />
          </span>
          {name}
          {count > 0 && <NewsCount count={count} />}
        </button>
      </li>
    ))}
  </ul>
)
