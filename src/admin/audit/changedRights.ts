import { EXTRA_PERMISSIONS } from '../../foundation/access/permissions'
import { type TextKey, translate } from '../../foundation/text/dictionary'
import type { Lang } from '../../foundation/text/language'
import { AUDIT_TABLE_LABELS } from './auditLabels'

/** What the kinds of rights are called where they are chosen. */
const TEXT_OF = {
  views: (key: string) => `${EXTRA_PERMISSIONS.some(extra => extra === key) ? 'perm' : 'nav'}_${key}`,
  approvals: (key: string) => `perm_approve_${key}`,
  grants: (key: string) => `ss_grant_${key.replaceAll('.', '_')}`,
}

const listIn = (rights: unknown, kind: string): string[] => {
  const list = (rights as Record<string, unknown> | null | undefined)?.[kind]
  return Array.isArray(list) ? list.map(String) : []
}

/** Which rights were given and which were taken: whole lists of them look alike where one was added. */
export function changedRights(before: unknown, after: unknown, lang: Lang): string {
  const onlyIn = (one: unknown, other: unknown, sign: string) =>
    Object.entries(TEXT_OF).flatMap(([kind, textOf]) => {
      const others = listIn(other, kind)
      return listIn(one, kind)
        .filter(key => !others.includes(key))
        .map(key => `${sign} ${translate(lang, textOf(key) as TextKey)}`)
    })
  const [had, has] = [before, after].map(rights => listIn(rights, 'branches').sort().join())
  return [
    ...onlyIn(after, before, '+'),
    ...onlyIn(before, after, '−'),
    ...(had === has ? [] : [`± ${AUDIT_TABLE_LABELS.branches[lang]}`]),
  ].join(lang === 'ar' ? '، ' : ', ')
}
