import { ChevronDown } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { type DirectoryEntry, directoryTree } from './directory'

interface DepartmentTreeProps {
  entries: DirectoryEntry[]
  children: (entry: DirectoryEntry) => ReactNode
}

/** Only the people of open departments are drawn. */
export function DepartmentTree({ entries, children }: DepartmentTreeProps) {
  const [open, setOpen] = useState<string[]>([])
  const tree = useMemo(() => directoryTree(entries), [entries])
  return (
    <div data-testid="dir-tree" className="divide-y divide-slate-200">
      {tree.map(({ department, count, sections }) => {
        const isOpen = open.includes(department)
        return (
          <div key={department}>
            <button
              type="button"
              data-testid={`dir-dept-${department}`}
              aria-expanded={isOpen}
              onClick={() => setOpen(isOpen ? open.filter(name => name !== department) : [...open, department])}
              className="flex w-full cursor-pointer items-center gap-2 py-2.5 text-start font-medium text-slate-900 text-sm hover:bg-slate-50"
            >
              <ChevronDown
                aria-hidden
                className={`size-4 text-slate-500 ${isOpen ? '' : '-rotate-90 rtl:rotate-90'}`}
              />
              <bdi className="min-w-0 break-words">{department}</bdi>
              <span className="text-slate-600 text-xs">{count}</span>
            </button>
            {isOpen &&
              sections.map(({ section, entries: members }) => (
                <div key={section} className="pb-2 ps-6">
                  <p className="text-slate-600 text-xs">{section}</p>
                  <div className="grid gap-x-8 lg:grid-cols-2">{members.map(children)}</div>
                </div>
              ))}
          </div>
        )
      })}
    </div>
  )
}
