/*
 * Wraps four marketing panels as components without props, giving each the current day and the
 * name of the acting user from the workspace.
 */
import type { ComponentType } from 'react'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { MarketingChannelsPanel } from '../channels/MarketingChannelsPanel'
import { ContentCalendarPanel } from './ContentCalendarPanel'
import { CreativeAssetsPanel } from './CreativeAssetsPanel'
import { CreativeRequestsPanel } from './CreativeRequestsPanel'

const mounted = (Panel: ComponentType<{ today: string; user: string }>) =>
  function Mount() {
    const { actorName } = useWorkspace()
    // The day is read at each render, so a screen left open overnight moves on once it renders
    // again.
    return <Panel today={todayISO()} user={actorName} />
  }

/**
 * Wrapped once, at module level: calling mounted during a render would create a new component type
 * each time, and React would drop the panel's state.
 */
export const ContentCalendarMount = mounted(ContentCalendarPanel)
export const CreativeAssetsMount = mounted(CreativeAssetsPanel)
export const CreativeRequestsMount = mounted(CreativeRequestsPanel)
export const ChannelsMount = mounted(MarketingChannelsPanel)
