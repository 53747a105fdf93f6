/*
 * Edits when and how an event repeats in a modal and hands back a new event time. On opening, the
 * event time is converted once to a view state, which a reducer then changes with the user's
 * input. Rendering turns the active form back into an event time, and both the summary and the
 * submit take that one value. The hook at the end wraps the modal so that a caller opens it with a
 * function and gets one outcome for submit and cancel alike.
 */
import { Segmented } from 'antd';
import { CorVaneCheckbox, useComponentToImperativeAPI } from 'corvane-component';
import type { ComposeEventTime } from 'corvane-core-sdk';
import { useReducer, useState } from 'react';
import { styled } from 'styled-components';
import { DateField, DateTimePicker } from '#web/components/dateTime/DateTimePicker.tsx';
import { CorVaneModal } from '#web/components/index.ts';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DurationSelect, NumberInput } from './controls.tsx';
import { getRecurrenceDescription } from './description.ts';
import { Alternative, Line, Section } from './formLayout.tsx';
import { getUntilTimestampByCount } from './occurrences.ts';
import { PatternFields } from './PatternFields.tsx';
import { type CommonRule, lastCommonMonthDay, toPositionRule } from './ruleForms.ts';
import {
  convertEventTimeToViewState,
  convertEventTimeToViewStateWithAutoFallback,
  convertViewStateToEventTime,
  getReducer,
  type PartialRule,
  ruleTypes,
} from './viewState.ts';
import { getZone, type RecurrenceRuleOptions } from './wallClock.ts';

/**
 * `NumberInput` keeps a larger number back while it is typed and lowers it to this on blur, so
 * 5000 ends up as 999.
 */
const maxCount = 999;

const Summary = styled.p`
  margin: 16px 0 0;
  padding: 8px 12px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorBackgroundContainerSecondary};
  color: ${({ theme }) => theme.colorTextSecondary};
`;

interface RecurrenceRuleModalParams {
  defaultEventTime: ComposeEventTime;
  defaultRuleOptions: RecurrenceRuleOptions;
}

export function RecurrenceRuleModal({
  defaultEventTime,
  defaultRuleOptions,
  onSubmit,
  onCancel,
}: RecurrenceRuleModalParams & {
  onSubmit: (time: ComposeEventTime) => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  // Computed on mount, so later changes of the default props have no effect. `initial` must keep
  // its identity between renders, because the comparison below tells by it whether the user has
  // changed anything.
  const [{ options, reducer, initial, unchanged }] = useState(() =>
    open(defaultEventTime, defaultRuleOptions),
  );
  const [state, dispatch] = useReducer(reducer, initial);
  const change = (partialRule: PartialRule) => dispatch({ type: 'changeActiveRule', partialRule });
  const form = state[state.activeRule];
  const timeZone = getZone(options);
  // Compares by identity. While the state is still `initial`, the original time is used if `open`
  // has allowed that; once a dispatch yields another state object, the time is converted from the
  // form. Without `unchanged`, the conversion runs from the first render on.
  const eventTime = (state === initial && unchanged) || convertViewStateToEventTime(state, options);

  async function submit() {
    const { freq, byMonthDayList = [] } = eventTime.recurrenceRule ?? {};
    const hasMonthDays = freq === 'MONTHLY' || freq === 'YEARLY';
    // The prompt names the first listed day above the limit. Weekly and daily rules, and rules
    // without month days, give a falsy value here and are submitted without a question.
    const monthDay = hasMonthDays && byMonthDayList.find((day) => day > lastCommonMonthDay);
    if (!monthDay) return onSubmit(eventTime);
    const { isConfirmed } = await confirm({
      title: t('misctext.prompt'),
      content: t('calendar.recurrence.prompt.monthday.large', { monthDay }),
    });
    // Declining calls neither callback, so the modal stays open with its input and the user can
    // choose another day.
    if (isConfirmed) onSubmit(eventTime);
  }

  // Props for one way to end the series. The shared group name makes the radio buttons exclude one
  // another, and `count` lets the translation choose a plural form. The keys that go into
  // `controls` below, `count` and `date`, must match the places in the translated sentence, or the
  // field isn't shown.
  const ending = (activeUntilType: CommonRule['activeUntilType']) => ({
    group: 'untilType',
    sentence: t(`calendar.recurrence.end.${activeUntilType}`, { count: form.count }),
    isChosen: form.activeUntilType === activeUntilType,
    onChoose: () => change({ activeUntilType }),
  });

  const count = (
    <NumberInput
      aria-label={t('calendar.recurrence.label.count')}
      value={form.count}
      min={1}
      max={maxCount}
      onChange={(count) => change({ count, activeUntilType: 'count' })}
    />
  );
  // Sets the alternative together with the date, since picking a day with a click need not raise
  // the input event by which `Alternative` selects itself. `min` rules out an end before the
  // start.
  const until = (
    <DateField
      name={t('calendar.recurrence.label.until')}
      value={form.until}
      min={form.startTimestamp}
      timeZone={timeZone}
      onChange={(until) => change({ until, activeUntilType: 'untilDate' })}
    />
  );

  // Durations are milliseconds in the form but minutes in the select, so 90 minutes are stored as
  // 5,400,000. The summary describes the same `eventTime` that `submit` sends, with at most an end
  // date added for display.
  return (
    <CorVaneModal
      open
      titleOption={{ title: t('calendar.recurrence.title'), closable: true }}
      onOk={submit}
      onCancel={onCancel}
    >
      <Segmented
        block
        aria-label={t('calendar.recurrence.label.frequency')}
        value={state.activeRule}
        options={ruleTypes.map((value) => ({ value, label: t(`calendar.recurrence.${value}`) }))}
        onChange={(activeRule) => dispatch({ type: 'selectRule', activeRule })}
      />
      <Section label={t('calendar.recurrence.pattern')} minHeight={112}>
        <PatternFields state={state} weekStart={options.weekStart} onChange={change} />
      </Section>
      <Section label={t('calendar.event.time.start')}>
        <Line>
          <DateTimePicker
            name={t('calendar.event.time.start')}
            value={form.startTimestamp}
            timeZone={timeZone}
            timePickerDisable={form.isAllDay}
            onChange={(startTimestamp) => dispatch({ type: 'changeStart', startTimestamp })}
          />
        </Line>
      </Section>
      <Section label={t('calendar.recurrence.duration')}>
        <Line>
          <DurationSelect
            disabled={form.isAllDay}
            durationMinutes={Math.round(form.durationMS / 60_000)}
            onChange={(minutes) => change({ durationMS: minutes * 60_000 })}
          />
          <CorVaneCheckbox
            checked={form.isAllDay}
            onChange={({ target }) => change({ isAllDay: target.checked })}
          >
            {t('calendar.event.time.allDay')}
          </CorVaneCheckbox>
        </Line>
      </Section>
      <Section label={t('calendar.recurrence.end')}>
        <Alternative {...ending('none')} />
        <Alternative {...ending('count')} controls={{ count }} />
        <Alternative {...ending('untilDate')} controls={{ date: until }} />
      </Section>
      <Summary role="status">
        {getRecurrenceDescription(withLastDay(eventTime, options), timeZone, t)}
      </Summary>
    </CorVaneModal>
  );
}

/** A number of occurrences counts from the first one, which may be long ago: so say when that ends. */
function withLastDay(time: ComposeEventTime, options: RecurrenceRuleOptions): ComposeEventTime {
  const { recurrenceRule, startTimestamp } = time;
  // A rule without a count has no last day to compute, and a single occurrence needs none, so both
  // count as 1 here and return early. A rule that already has an `until` also stays as it is.
  const { count = 1, until } = recurrenceRule ?? {};
  if (!recurrenceRule || count === 1 || until !== undefined) return time;
  const rule = toPositionRule(recurrenceRule);
  // Ten weekly occurrences from 5 January 2026 end on 9 March. With `until` set, the description
  // names that date instead of the count. If the calculation fails, the time is returned as it was
  // and the summary tells the count.
  const last = getUntilTimestampByCount({ rule, startTimestamp, options }, count);
  return last.isOk() ? { ...time, recurrenceRule: { ...recurrenceRule, until: last.value } } : time;
}

/**
 * Tries the exact conversion first and takes the one with fallbacks only when that fails. In the
 * latter case `unchanged` stays undefined, so confirming without an edit submits what the forms
 * show.
 */
function open(time: ComposeEventTime, options: RecurrenceRuleOptions) {
  const recurrenceRule = time.recurrenceRule && toPositionRule(time.recurrenceRule);
  const converted = convertEventTimeToViewState({ ...time, recurrenceRule }, options);
  const initial = converted.isOk()
    ? converted.value
    : convertEventTimeToViewStateWithAutoFallback(time, options);
  // If the form starts at another instant than the event, the original must not be returned, since
  // the user has seen the other start. An event without a rule isn't returned either: confirming
  // gives it the rule on display.
  const startsOnRule = initial[initial.activeRule].startTimestamp === time.startTimestamp;
  // The forms can't express every rule, so one that the user leaves alone goes back as it came.
  const unchanged = converted.isOk() && time.recurrenceRule && startsOnRule ? time : undefined;
  return { options, reducer: getReducer(options), initial, unchanged };
}

type Outcome = { newEventTime?: ComposeEventTime };

const getCancelled = (): Outcome => ({});

/**
 * Joins the two callbacks of the modal into one, so that submitting and cancelling both finish
 * with an `Outcome`.
 */
function AwaitedModal({
  onFinish,
  ...params
}: RecurrenceRuleModalParams & {
  onFinish: (outcome: Outcome) => void;
}) {
  return (
    <RecurrenceRuleModal
      {...params}
      onSubmit={(newEventTime) => onFinish({ newEventTime })}
      onCancel={() => onFinish(getCancelled())}
    />
  );
}

/** `newEventTime` is absent after a cancel. */
export function useRecurrenceRuleModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal, getCancelled);
  return { showRecurrenceRuleModal: show, contextHolder: ctxHolder };
}
