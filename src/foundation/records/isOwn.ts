import { nameKey } from '../text/names'
import type { Workspace } from '../workspace'

/** Whether a record is about whoever works now, by the rule of the server (app.is_own). The owner is nobody's employee. */
export const isOwn = (me: Workspace['acting'], employee: string | null, name = ''): boolean =>
  me !== null && (employee ? employee === me.id : nameKey(name) === nameKey(me.name))
