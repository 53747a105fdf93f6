import generateConfig from '@rc-component/picker/generate/dayjs';
import { DatePicker, type DatePickerProps } from 'antd';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { Dayjs } from 'dayjs';
import {
  type ComponentRef,
  type FocusEvent,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from 'react';
import { useTimeZone, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { noteRefusedText } from '#web/utils/index.ts';
import { readTypedDay, readWholeDay } from './readTypedDay.ts';
import { splitDateAndTime } from './timeOfDay.ts';
import { usePickerLocale } from './usePickerLocale.ts';

/**
 * The day of an instant in a time zone, as pickers take it: they work in the device's zone, so it has a
 * time that every day has there.
 */
export const toPickerDay = (timestamp: number, timeZone: SafeTimeZoneInfo) =>
  dayjs(`${splitDateAndTime(timestamp, timeZone).date}T12:00`);

type PickerRef = ComponentRef<typeof DatePicker>;

const createPicker = (timeZone: SafeTimeZoneInfo) =>
  DatePicker.generatePicker({
    ...generateConfig,
    getNow: () => toPickerDay(Date.now(), timeZone),
    locale: {
      ...generateConfig.locale,
      parse: (locale, text, formats) =>
        generateConfig.locale.parse(locale, text, formats) ?? readWholeDay(text) ?? null,
    },
  });

const pickers = new Map<string, ReturnType<typeof createPicker>>();

/** Pickers take their "today" from their type, so each zone has one of its own. */
function getPicker(timeZone: SafeTimeZoneInfo) {
  const key = `${timeZone.timeZone} ${timeZone.utcOffsetMinutes}`;
  const picker = pickers.get(key) ?? createPicker(timeZone);
  pickers.set(key, picker);
  return picker;
}

/**
 * Returns the same object until its days change. With another one, as from a form that renders again, a
 * picker would drop the date that the user is typing. The function replaces it, for that.
 */
function useSameDays<Days>(days: Days) {
  const [kept, setKept] = useState(days);
  const hasChanged = JSON.stringify(days) !== JSON.stringify(kept);
  if (hasChanged) setKept(days);
  return [hasChanged ? days : kept, setKept] as const;
}

/** Returns a function that tells the user that a typed text can't be used. */
export function useRefuseText() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  return (text: string) => {
    noteRefusedText();
    void message.error(t('datetime.typed.refused', { text }));
  };
}

interface TypingOptions {
  refuse: (text: string) => void;
  isPast?: boolean;
}

const inputValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value');

/**
 * A picker reads whole dates in figures, and drops any other text without a word once the user leaves it.
 * This types such a day again as the picker reads it, or refuses the text.
 */
function useUnreadText(
  picker: RefObject<PickerRef | null>,
  { refuse, isPast }: TypingOptions,
): void {
  const typedInput = useRef<EventTarget>(null);

  function complete(input: HTMLInputElement) {
    const text = input.value.trim();
    if (!text || input.getAttribute('aria-invalid') !== 'true') return;
    const day = readTypedDay(text, { isPast });
    if (!day) refuse(text);
    // Without a text, the picker shows the last day again, and no longer as invalid.
    inputValue?.set?.call(input, day?.format('YYYY-MM-DD') ?? '');
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }

  useEffect(() => {
    const listeners = new AbortController();
    const element = picker.current?.nativeElement;
    // They run before the picker's own ones.
    const listen = (type: string, handle: (event: Event) => void) =>
      element?.addEventListener(type, handle, { signal: listeners.signal });
    function end({ target }: Event) {
      const isTyped = target === typedInput.current;
      typedInput.current = null;
      if (isTyped && target instanceof HTMLInputElement) complete(target);
    }
    listen('input', ({ target }) => {
      typedInput.current = target;
    });
    listen('keydown', (event) => {
      if (event instanceof KeyboardEvent && ['Enter', 'Tab'].includes(event.key)) end(event);
    });
    // The focus stays while the user is in another window.
    listen('focusout', (event) => event.target !== document.activeElement && end(event));
    return () => listeners.abort();
  });
}

/**
 * Reports typed days once the focus leaves the picker. By itself, it reports a single day only a frame
 * later, too late for a click on Save, and never a range of which one day was typed.
 */
function useTypedDays<Days>(report: (days: Days) => void, options: TypingOptions) {
  const typed = useRef<Days>(undefined);
  const picker = useRef<PickerRef>(null);
  useUnreadText(picker, options);
  /** Its fields and its calendar. Only one calendar is open at a time. */
  const isInPicker = (element: Element | null) =>
    picker.current?.nativeElement.contains(element) || element?.closest('.ant-picker-dropdown');
  return {
    ref: picker,
    /** Call it when the picker has reported days itself. */
    onChange() {
      typed.current = undefined;
    },
    onCalendarChange(days: Days) {
      typed.current = days;
    },
    onBlur({ relatedTarget }: FocusEvent<HTMLElement>) {
      if (isInPicker(relatedTarget)) return;
      const days = typed.current;
      typed.current = undefined;
      if (days) report(days);
    },
  };
}

/** Picks a day. Its today and its weeks are the user's, whatever the device's zone is. */
export function DayPicker({
  timeZone,
  value,
  isPast,
  ...props
}: Omit<
  DatePickerProps<Dayjs, false>,
  'locale' | 'picker' | 'showTime' | 'onBlur' | 'onCalendarChange'
> & {
  /** Whose today it is; the user's zone by default. */
  timeZone?: SafeTimeZoneInfo;
  /** Whether a typed "3/6/55" is in 1955, as a birthday. */
  isPast?: boolean;
}) {
  const userZone = useTimeZone();
  const Picker = getPicker(timeZone ?? userZone);
  const { minDate, maxDate, onChange } = props;
  const [shown, replaceShown] = useSameDays(value);
  const refuse = useRefuseText();
  const typing = useTypedDays<Dayjs | Dayjs[] | null>(
    (day) => {
      if (!day || Array.isArray(day) || value?.isSame(day, 'day')) return;
      const isRefused = minDate?.isAfter(day, 'day') || maxDate?.isBefore(day, 'day');
      if (!isRefused) return onChange?.(day, day.format('YYYY-MM-DD'));
      replaceShown(value?.clone());
      refuse(day.format('YYYY-MM-DD'));
    },
    { refuse, isPast },
  );
  return (
    <Picker
      {...props}
      {...typing}
      onChange={(...chosen) => {
        typing.onChange();
        onChange?.(...chosen);
      }}
      value={shown}
      locale={usePickerLocale()}
      // As after Tab. What is typed replaces the day, though a button has passed it on.
      onFocus={({ target }) => target instanceof HTMLInputElement && target.select()}
    />
  );
}

/** Picks the first and the last day of a range. */
export function DayRangePicker({
  value,
  onChange,
  ...props
}: {
  'aria-label': string;
  value: [Dayjs, Dayjs];
  onChange: (first: Dayjs, last: Dayjs) => void;
}) {
  const { RangePicker } = getPicker(useTimeZone());
  const [shown] = useSameDays(value);
  function report(days: readonly (Dayjs | null)[] | null) {
    const [first, last] = days ?? [];
    if (!first || !last) return;
    if (first.isSame(value[0], 'day') && last.isSame(value[1], 'day')) return;
    if (first.isAfter(last)) onChange(last, first);
    else onChange(first, last);
  }
  return (
    <RangePicker
      {...props}
      {...useTypedDays(report, { refuse: useRefuseText() })}
      allowClear={false}
      value={shown}
      locale={usePickerLocale()}
      onChange={report}
    />
  );
}
