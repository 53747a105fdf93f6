import {
  type BehaviorItem,
  type FrequencySettings,
  type SurveyId,
  TRIGGER_WAY,
  type TriggerSetting,
} from '../types.ts';
import { checkMatchHref } from './matchUrl.ts';

export const ONE_DAY = 24 * 60 * 60_000;

/** Whether a survey may open by itself on this page. */
export function checkTriggerWay(
  { triggerWay, triggerContent, triggerContentList }: TriggerSetting,
  { type = '0', data = [] }: { type?: string; data?: readonly (readonly BehaviorItem[])[] } = {},
): boolean {
  switch (triggerWay) {
    case TRIGGER_WAY.CUSTOMIZED:
      return (
        type === '1' &&
        data.flat().every(({ range, rangeDetail = '' }) => {
          return range !== 'special' || checkMatchHref(rangeDetail);
        })
      );
    case TRIGGER_WAY.ALL:
      return true;
    case TRIGGER_WAY.SPECIFIC:
      return Boolean(triggerContent) && checkMatchHref(triggerContent ?? '', triggerContentList);
    default:
      return false;
  }
}

export interface Showing {
  id: SurveyId;
  /** When it was shown. */
  cycleDate: number;
}

/** Whether a group of surveys has used up the showings that they share. */
export function checkoutFrequency(
  { frequencyList = [] }: FrequencySettings = {},
  surveyId: SurveyId = 0,
  showings: readonly Showing[] = [],
): boolean {
  return frequencyList.some(({ ids, days, showNum }) => {
    if (!ids.includes(surveyId)) return false;
    const members = new Set(ids.map(String));
    const start = Date.now() - days * ONE_DAY;
    const recent = showings.filter(
      ({ id, cycleDate }) => members.has(String(id)) && cycleDate > start,
    );
    if (recent.length !== showNum) return recent.length > showNum;
    // One that is open already may go on.
    return !recent.some(({ id }) => String(id) === String(surveyId));
  });
}
