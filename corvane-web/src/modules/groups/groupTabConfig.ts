import {
  joinUriPathSegmentsWithEncodePreserveAt,
  resolveUriPathSegmentsWithDecode,
} from 'corvane-utils';
import { TabConfig } from '#web/service/tabs/index.ts';

const groupNavigationTypes = ['portal', 'mail', 'drive', 'settings'] as const;
export type GroupNavigationType = (typeof groupNavigationTypes)[number];
export const DefaultNavType: GroupNavigationType = 'portal';

export function isGroupNavigationType(value: unknown): value is GroupNavigationType {
  return groupNavigationTypes.some((type) => type === value);
}

/** Empty while no group is open. */
export type GroupTabState = { groupEmail?: string; navType?: GroupNavigationType };

export const groupTabConfig = new TabConfig<object, GroupTabState>('group', {
  serialize: (_props, { groupEmail, navType = DefaultNavType }) =>
    groupEmail ? joinUriPathSegmentsWithEncodePreserveAt([groupEmail, navType]) : '',
  deserializeState({ pathname }) {
    const [groupEmail, navType] = resolveUriPathSegmentsWithDecode(pathname);
    if (!groupEmail) return {};
    return { groupEmail, navType: isGroupNavigationType(navType) ? navType : DefaultNavType };
  },
  generateKey: () => 'main',
  canClose: true,
});
