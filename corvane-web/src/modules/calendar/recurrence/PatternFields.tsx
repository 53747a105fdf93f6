/*
 * Shows the fields for the days on which an event recurs, depending on whether the active form is
 * daily, weekly, monthly or yearly. No state is kept here: inputs read from `state` and report
 * just the changed fields through `onChange`. Where a form offers alternatives, an edit inside one
 * of them also names that alternative, so it becomes the chosen one without a separate click.
 * Translated sentences are combined with the inputs passed as `controls`.
 */
import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { dayjs } from 'corvane-utils';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MonthSelect, NthWeekdaySelect, NumberInput, WeekdaySelect } from './controls.tsx';
import { getWeekdayContext } from './description.ts';
import { Alternative, Line, Sentence } from './formLayout.tsx';
import type { DayPattern, DayPatternType } from './ruleForms.ts';
import type { PartialRule, RecurrenceViewState } from './viewState.ts';
import { WholeWeekDayList } from './weekdays.ts';

const maxInterval = 99;

const WeekdayToggle = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  min-width: 48px;
  height: 32px;
  padding: 0 8px;
  border-radius: 16px;
  text-align: center;
  background: ${({ theme }) => theme.colorBackgroundTagPrimary};

  &[aria-pressed='true'] {
    background: ${({ theme }) => theme.colorPrimary};
    color: #fff;
  }
`;

interface Props {
  state: RecurrenceViewState;
  /**
   * A weekday number, with 0 for Sunday.
   */
  weekStart: number;
  onChange: (partialRule: PartialRule) => void;
}

/** The fields that say on which days the active form recurs. */
export function PatternFields({ state, weekStart, onChange }: Props) {
  const { t } = useTranslation();
  const { activeRule, byDay, byWeek, byMonth, byYear } = state;
  // Each form has an interval of its own, so the number shown changes with the active form.
  const count = state[activeRule].interval;
  const sentence = t(`calendar.recurrence.every.${activeRule}`, { count });
  // In the daily form, an edit of the interval also selects the `interval` alternative, in case
  // `workingday` was active. For the other forms the spread value is `false`, which adds nothing.
  const controls = {
    interval: (
      <NumberInput
        aria-label={t('calendar.recurrence.label.interval')}
        value={count}
        min={1}
        max={maxInterval}
        onChange={(interval) =>
          onChange({ interval, ...(activeRule === 'byDay' && { activeByDayType: 'interval' }) })
        }
      />
    ),
    month: <MonthSelect value={byYear.month} onChange={(month) => onChange({ month })} />,
  };

  // The daily form returns early because its sentence is itself one of two alternatives, while in
  // the other forms it is a plain line with further fields below.
  if (activeRule === 'byDay') {
    const choice = (type: typeof byDay.activeByDayType) => ({
      group: 'dayType',
      isChosen: byDay.activeByDayType === type,
      // Sends the type alone, so choosing an alternative reports no new interval.
      onChoose: () => onChange({ activeByDayType: type }),
    });
    return (
      <>
        <Alternative {...choice('interval')} sentence={sentence} controls={controls} />
        <Alternative
          {...choice('workingday')}
          sentence={t('calendar.recurrence.every.workingday')}
        />
      </>
    );
  }

  // The monthly and yearly forms share `DayOfMonth` but store its choice under different names, so
  // each callback files the reported type under the field of its own form.
  return (
    <>
      <Line>
        <Sentence text={sentence} controls={controls} />
      </Line>
      {activeRule === 'byWeek' && (
        <Weekdays weekStart={weekStart} onChange={onChange} checked={byWeek.checkedWeekdays} />
      )}
      {activeRule === 'byMonth' && (
        <DayOfMonth
          pattern={byMonth}
          type={byMonth.activeByMonthType}
          onChange={(activeByMonthType, changes) => onChange({ ...changes, activeByMonthType })}
        />
      )}
      {activeRule === 'byYear' && (
        <DayOfMonth
          pattern={byYear}
          type={byYear.activeByYearType}
          onChange={(activeByYearType, changes) => onChange({ ...changes, activeByYearType })}
        />
      )}
    </>
  );
}

function Weekdays({
  checked,
  weekStart,
  onChange,
}: Omit<Props, 'state'> & { checked: readonly number[] }) {
  // A newly checked day goes to the end, so the list follows the order of the clicks: 3 added to
  // [1, 5] gives [1, 5, 3].
  function toggle(weekday: number) {
    const others = checked.filter((each) => each !== weekday);
    const checkedWeekdays = checked.includes(weekday) ? others : [...checked, weekday];
    // The last checked day can't be removed: with only 3 checked, a click on it leaves an empty
    // list, nothing is reported and the button stays pressed.
    if (checkedWeekdays.length > 0) onChange({ checkedWeekdays });
  }

  // Offsets are turned into weekday numbers that wrap after 6: with a week start of 1, offset 6
  // gives (1 + 6) % 7 = 0, Sunday. `checked` holds these numbers and not positions, so the week
  // start affects only the order of the buttons.
  return (
    <Line>
      {WholeWeekDayList.map((offset) => (weekStart + offset) % 7).map((weekday) => (
        <WeekdayToggle
          key={weekday}
          type="button"
          title={dayjs().day(weekday).format('dddd')}
          aria-pressed={checked.includes(weekday)}
          onClick={() => toggle(weekday)}
        >
          {dayjs().day(weekday).format('ddd')}
        </WeekdayToggle>
      ))}
    </Line>
  );
}

/**
 * Offers a numbered day or a weekday such as the second Tuesday, for any form whose state has the
 * fields of `DayPattern`.
 */
function DayOfMonth({
  pattern,
  type: activeType,
  onChange,
}: {
  pattern: DayPattern;
  type: DayPatternType;
  /**
   * `changes` is missing when just the alternative is chosen; the callers spread it, and spreading
   * undefined adds no fields.
   */
  onChange: (type: DayPatternType, changes?: Partial<DayPattern>) => void;
}) {
  const { t } = useTranslation();
  const choice = (type: DayPatternType) => ({
    group: 'dayOfMonth',
    sentence: t(`calendar.recurrence.on.${type}`, getWeekdayContext(pattern.weekday)),
    isChosen: activeType === type,
    onChoose: () => onChange(type),
  });
  // Reports `monthDay` as the type along with the number, so an edit switches over from the
  // weekday alternative.
  const day = (
    <NumberInput
      aria-label={t('calendar.recurrence.label.monthday')}
      value={pattern.monthDay}
      min={1}
      max={31}
      onChange={(monthDay) => onChange('monthDay', { monthDay })}
    />
  );
  // This input and the weekday one below report the same type, each with its own field only, so a
  // change of one doesn't send a value for the other.
  const nth = (
    <NthWeekdaySelect
      weekday={pattern.weekday}
      value={pattern.nthWeekday}
      onChange={(nthWeekday) => onChange('weekday', { nthWeekday })}
    />
  );
  const weekday = (
    <WeekdaySelect
      value={pattern.weekday}
      onChange={(weekday) => onChange('weekday', { weekday })}
    />
  );
  return (
    <>
      <Alternative {...choice('monthDay')} controls={{ day }} />
      <Alternative {...choice('weekday')} controls={{ nth, weekday }} />
    </>
  );
}
