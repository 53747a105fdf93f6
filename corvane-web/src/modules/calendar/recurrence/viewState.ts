/*
 * Keeps the state of the recurrence editor and turns it into an event and back. An event is read
 * into four forms at once, the reducer changes one of them at a time, and only the active form is
 * written back. After each action the active form's start is worked out again from the start that
 * the user chose, so its dates fit its rule. The reducer returns new objects and leaves the old
 * state as it was.
 */
import type { ComposeEventTime } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getValidStartAndUntil } from './occurrences.ts';
import {
  convertDayRuleToEventTime,
  convertEventTimeToDayRule,
  convertEventTimeToMonthRule,
  convertEventTimeToWeekRule,
  convertEventTimeToYearRule,
  convertMonthRuleToEventTime,
  convertWeekRuleToEventTime,
  convertYearRuleToEventTime,
  type DayRule,
  type MonthRule,
  type SeriesTime,
  type WeekRule,
  type YearRule,
} from './ruleForms.ts';
import type { RecurrenceRuleOptions } from './wallClock.ts';

export const FreqTypeToRuleTypeMap = {
  DAILY: 'byDay',
  WEEKLY: 'byWeek',
  MONTHLY: 'byMonth',
  YEARLY: 'byYear',
} as const;

export const ruleTypes = Object.values(FreqTypeToRuleTypeMap);
export type RuleType = (typeof ruleTypes)[number];

/** All four forms at once, so that switching between them loses nothing. */
export interface RecurrenceViewState {
  /** The start that the user chose, before a form moved it onto its first occurrence. */
  userSettingStartTimestamp: number;
  activeRule: RuleType;
  byDay: DayRule;
  byWeek: WeekRule;
  byMonth: MonthRule;
  byYear: YearRule;
}

/**
 * Fields of all forms are allowed here, and the types don't check that they belong to the active
 * one.
 */
export type PartialRule = Partial<DayRule & WeekRule & MonthRule & YearRule>;

export type RecurrenceAction =
  | { type: 'selectRule'; activeRule: RuleType }
  | { type: 'changeActiveRule'; partialRule: PartialRule }
  | { type: 'changeStart'; startTimestamp: number };

export function convertEventTimeToViewState(
  time: ComposeEventTime,
  options: RecurrenceRuleOptions,
): EitherResult<RecurrenceViewState> {
  // A form that doesn't match the rule is filled with defaults. One form without an occurrence is
  // enough to fail the whole conversion.
  const day = convertEventTimeToDayRule(time, options);
  const week = convertEventTimeToWeekRule(time, options);
  const month = convertEventTimeToMonthRule(time, options);
  const year = convertEventTimeToYearRule(time, options);
  if (day.isOk() && week.isOk() && month.isOk() && year.isOk()) {
    const { recurrenceRule: rule } = time;
    // A working-day rule has the frequency WEEKLY and the `userFreq` DAILY, so it opens by day. An
    // event without a rule opens by week.
    return ok({
      userSettingStartTimestamp: time.startTimestamp,
      activeRule: FreqTypeToRuleTypeMap[rule?.userFreq ?? rule?.freq ?? 'WEEKLY'],
      byDay: day.value,
      byWeek: week.value,
      byMonth: month.value,
      byYear: year.value,
    });
  }
  const reasons = [day, week, month, year].flatMap((form) =>
    form.isErr() ? form.value.reason : [],
  );
  return err({
    code: GlobalErrCode.CALENDAR_RECURRENCE_RULE_CANNOT_FIND_VALID_TIME,
    reason: `convert event time to view state error, reason is these : ${reasons.join('\n')}`,
  });
}

/** A rule that has no occurrence is dropped. */
export function convertEventTimeToViewStateWithAutoFallback(
  time: ComposeEventTime,
  options: RecurrenceRuleOptions,
): RecurrenceViewState {
  const state = convertEventTimeToViewState(time, options);
  if (state.isOk()) return state.value;
  // Without the rule, all forms start from defaults that are taken from the event's own start.
  const fallback = convertEventTimeToViewState({ ...time, recurrenceRule: undefined }, options);
  if (fallback.isOk()) return fallback.value;
  throw new Error('CAN NOT HAPPEN ERROR: convertEventTimeToViewStateWithAutoFallback');
}

export function convertViewStateToEventTime(
  state: RecurrenceViewState,
  options: RecurrenceRuleOptions,
): SeriesTime {
  switch (state.activeRule) {
    case 'byDay':
      return convertDayRuleToEventTime(state.byDay, options);
    case 'byWeek':
      return convertWeekRuleToEventTime(state.byWeek, options);
    case 'byMonth':
      return convertMonthRuleToEventTime(state.byMonth, options);
    default:
      return convertYearRuleToEventTime(state.byYear, options);
  }
}

/**
 * The options are fixed for the life of the reducer, so another zone or week start needs a new
 * one.
 */
export function getReducer(options: RecurrenceRuleOptions) {
  /** Moves the active form's start onto its first occurrence. A chosen last day stays as it is. */
  function settle(state: RecurrenceViewState): RecurrenceViewState {
    const form = state[state.activeRule];
    const rule = convertViewStateToEventTime(state, options).recurrenceRule;
    // The search begins at the chosen start, not at the form's. If Tuesday 4 June moves to the 5th
    // for a Wednesday rule, checking Tuesday again brings back the 4th. The until is left out so
    // that a new one is offered, that of the tenth occurrence.
    const bounds = getValidStartAndUntil({
      options,
      startTimestamp: state.userSettingStartTimestamp,
      rule: { ...rule, until: undefined },
    });
    // A rule without occurrences keeps the edit, along with the form's previous start and until.
    if (bounds.isErr()) return state;
    const { startTimestamp, until: offered } = bounds.value;
    const isChosen = form.activeUntilType === 'untilDate';
    // A chosen last day gives way only when it lies before the first occurrence.
    const until = isChosen ? Math.max(form.until, startTimestamp) : offered;
    return { ...state, [state.activeRule]: { ...form, startTimestamp, until } };
  }

  return (state: RecurrenceViewState, action: RecurrenceAction): RecurrenceViewState => {
    const { activeRule } = state;
    switch (action.type) {
      case 'selectRule':
        // The chosen start may have changed while this form was inactive, so it is settled on
        // selection.
        return settle({ ...state, activeRule: action.activeRule });
      case 'changeActiveRule':
        // The change is merged first, because `settle` reads the rule from the form.
        return settle({ ...state, [activeRule]: { ...state[activeRule], ...action.partialRule } });
      case 'changeStart':
        // Only the active form follows at once. The others catch up when they are selected.
        return settle({ ...state, userSettingStartTimestamp: action.startTimestamp });
    }
  };
}
