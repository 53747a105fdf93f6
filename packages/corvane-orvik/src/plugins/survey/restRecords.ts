import { isFields } from '../../core/values.ts';
import { ONE_DAY, type Showing } from './rules/triggerRules.ts';
import { getStorage, updateStorage, XdomainStorageKeys } from './storage/surveyStore.ts';
import type { SurveyId, TriggerSetting } from './types.ts';

const forever = -99_999;
const noCount = -999;
const keptShowings = 500;

const idOf = (entry: unknown): unknown => (isFields(entry) ? entry.id : entry);

/** The surveys that must not open now; with `isFull`, all that is stored about them. */
export async function getUnOpenSurvey(isFull = false): Promise<unknown[]> {
  const stored = await getStorage(XdomainStorageKeys.UnOpenSurvey);
  if (isFull) return stored;
  return stored.flatMap((entry) => {
    const { id, cycleDate } = isFields(entry) ? entry : {};
    if (typeof cycleDate !== 'number' || cycleDate === 0) return [];
    return cycleDate <= -10_000 || cycleDate > Date.now() ? [id] : [];
  });
}

/** Lets a survey rest for some days; "-1" is for ever. */
export async function addUnOpenSurvey(
  id: SurveyId,
  days: string | number,
  pid: unknown,
): Promise<void> {
  const cycleDate = String(days) === '-1' ? forever : Date.now() + Number(days) * ONE_DAY;
  await updateStorage(XdomainStorageKeys.UnOpenSurvey, (list) => [
    ...list.filter((entry) => idOf(entry) !== id),
    { id, cycleDate, pid },
  ]);
}

export interface ShowCount {
  id: SurveyId;
  /** The showings that are left, or -999. */
  showTimes: number;
  /** The configured number that the count started from. */
  originTimes: number | '';
  pid: unknown;
}

function storeCount(list: unknown[], { id, showTimes, originTimes, pid }: ShowCount): unknown[] {
  const earlier = list.find((entry) => isFields(entry) && entry.id === id);
  if (!earlier) return [...list, { id, showTimes, originTimes, pid }];
  Object.assign(earlier, { showTimes, originTimes });
  return list;
}

export const changeShowTimes = (count: ShowCount): Promise<void> =>
  updateStorage(XdomainStorageKeys.SurveyShowTimes, (list) => storeCount(list, count));

/** Counts one showing. After the configured number of them, the survey rests for some days. */
export async function setShowOrOpen({
  id,
  showTimes,
  isPreview = false,
  showCycle,
  pid,
}: {
  id: SurveyId;
  showTimes: string | number;
  isPreview?: boolean;
  showCycle: string | number;
  pid: unknown;
}): Promise<void> {
  const configured = Number(showTimes) || 0;
  let rests = false;
  await updateStorage(XdomainStorageKeys.SurveyShowTimes, (list) => {
    const running = list.find((entry) => isFields(entry) && entry.id === id) as
      | ShowCount
      | undefined;
    const isRunning =
      running && running.showTimes !== noCount && running.originTimes === configured;
    const left = (isRunning ? running.showTimes : configured) - 1;
    rests = left < 1;
    const count = rests
      ? { showTimes: noCount, originTimes: '' as const }
      : { showTimes: left, originTimes: configured };
    return storeCount(list, { id, pid, ...count });
  });
  if (rests && !isPreview) await addUnOpenSurvey(id, showCycle, pid);
}

/** Lets a submitted survey rest as configured. */
export async function setSubmitCycle(
  id: SurveyId,
  { visibleTiming = '2', submitVisibleCycle = '-99' }: TriggerSetting,
  pid: unknown,
): Promise<void> {
  if (visibleTiming !== '1' && visibleTiming !== '2') return;
  // Older surveys have no such setting.
  await addUnOpenSurvey(id, submitVisibleCycle === '-99' ? '-1' : submitVisibleCycle, pid);
}

/** Remembers one showing for the groups that share their showings. */
export const addShowsFrequency = (id: SurveyId, pid: unknown): Promise<void> =>
  updateStorage(XdomainStorageKeys.SurveyShowRecords, (list) => [
    ...list.slice(1 - keptShowings),
    { id, cycleDate: Date.now(), pid },
  ]);

export const getShowings = async (): Promise<Showing[]> =>
  (await getStorage(XdomainStorageKeys.SurveyShowRecords)).filter(isFields) as unknown as Showing[];
