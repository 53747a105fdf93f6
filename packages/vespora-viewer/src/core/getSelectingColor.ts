import { getNavColor } from '../model/colors.ts';
import { toPallwickNavId } from '../model/eventStatus.ts';
import type { NavCache } from '../model/types.ts';
import { DEFAULT_SELECTING_BG_COLOR } from './constants.ts';

export const OWN_CALENDAR_NAV_ID = toPallwickNavId('myOpenId');

export function getSelectingColor(navCache: NavCache, hostColor: string | undefined): string {
  const own = navCache.get(OWN_CALENDAR_NAV_ID);
  return hostColor || (own ? getNavColor(own, 1) : DEFAULT_SELECTING_BG_COLOR);
}
