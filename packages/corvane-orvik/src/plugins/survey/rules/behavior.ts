/*
 * Counts visits for surveys that open only after certain behaviour. The rules that apply to the
 * current page are listed first, then each visit merges them into the stored records, and finally
 * a survey is compared with the records that are still waiting. Nothing is kept here: the caller
 * passes the stored list in and has to store the returned one.
 */
import { isFields } from '../../../core/values.ts';
import { type BehaviorItem, STATUS, type Survey, type SurveyId, TRIGGER_WAY } from '../types.ts';
import { checkMatchHref } from './matchUrl.ts';

/** What a survey waits for, with the place where it counts. */
export type BehaviorRule = BehaviorItem & { surveyId: SurveyId };

/** How far the user has come with one of these. */
export interface BehaviorRecord extends BehaviorRule {
  id: SurveyId;
  pid: unknown;
  count: number;
  /** The day that was counted last. */
  day: string;
  canShow: boolean;
}

const countedActions: ReadonlySet<string> = new Set(['daycount', 'timecount']);

const comparisons: Record<string, (count: number, limit: number) => boolean> = {
  '>': (count, limit) => count > limit,
  '>=': (count, limit) => count >= limit,
  '=': (count, limit) => count === limit,
  '<': (count, limit) => count < limit,
  '<=': (count, limit) => count <= limit,
};

/** What counts on this page. */
export const listBehaviorRules = (surveys: readonly Survey[]): BehaviorRule[] =>
  surveys.flatMap(({ id, status, formSchema }) => {
    const { triggerWay, triggerBehavior } = formSchema?.triggerSetting ?? {};
    const isCounted = triggerBehavior?.type === '1' && triggerWay === TRIGGER_WAY.CUSTOMIZED;
    if (status === STATUS.CLOSE || !isCounted) return [];
    return (triggerBehavior.data ?? []).flat().flatMap((item) => {
      const { action, range, rangeDetail, num, operator } = item;
      // An item for particular pages that names no page never counts.
      const isHere = range === 'all' || (Boolean(rangeDetail) && checkMatchHref(rangeDetail ?? ''));
      if (!isHere || !countedActions.has(action)) return [];
      return [{ action, range, ...(rangeDetail && { rangeDetail }), num, operator, surveyId: id }];
    });
  });

/**
 * Identifies a record by its whole rule, so a survey whose `num` changes from 2 to 3 starts a new
 * count.
 */
const toKey = ({ surveyId, action, range, rangeDetail = '', num, operator }: BehaviorRule) =>
  JSON.stringify([surveyId, action, range, rangeDetail, num, operator]);

/** Counts one visit of this page. */
export function countVisit(
  stored: readonly unknown[],
  rules: readonly BehaviorRule[],
  pid: unknown,
): unknown[] {
  const day = new Date().toDateString();
  // Entries that aren't records are kept under their index, which can't clash with a key, as keys
  // are JSON arrays.
  const records = new Map<string, unknown>(
    stored.map((record, index) => [
      isFields(record) ? toKey(record as unknown as BehaviorRule) : `${index}`,
      record,
    ]),
  );
  for (const rule of rules) {
    const key = toKey(rule);
    const earlier = records.get(key) as BehaviorRecord | undefined;
    // With `timecount` every visit counts, with `daycount` only the first of a day: three visits
    // today and one tomorrow give 4 and 2.
    const isCounted = rule.action === 'timecount' || earlier?.day !== day;
    const count = (earlier?.count ?? 0) + (isCounted ? 1 : 0);
    // Worked out anew at each visit, so it can turn false again: with `=` and 2, the second visit
    // gives true and the third false. An unknown operator gives false.
    const canShow = comparisons[rule.operator]?.(count, Number(rule.num)) ?? false;
    records.set(key, { ...rule, id: rule.surveyId, pid, count, day, canShow });
  }
  return [...records.values()];
}

/** Whether a survey has seen all that one of its groups waits for. */
export function isBehaviorSeen(
  survey: Survey,
  pending: readonly Pick<BehaviorRecord, 'surveyId' | 'action' | 'num' | 'rangeDetail'>[],
): boolean {
  const { type, data = [] } = survey.formSchema?.triggerSetting?.triggerBehavior ?? {};
  if (type !== '1') return true;
  // One complete group is enough. An item is complete when no pending record matches it, so
  // `pending` must leave out records that have reached their goal. Without groups the result is
  // false.
  return data.some((group) =>
    group.every(
      (item) =>
        !pending.some(
          (record) =>
            record.surveyId === survey.id &&
            record.action === item.action &&
            record.num === item.num &&
            record.rangeDetail === item.rangeDetail,
        ),
    ),
  );
}
