import ICAL from 'ical.js';
import { ServiceRefusal } from '../ServiceRefusal.ts';

export type Component = InstanceType<typeof ICAL.Component>;

/** An event is useless, or wrong, without these. */
const requiredLine = /^(DTSTART|RRULE|RDATE|RECURRENCE-ID)\b/i;

/** Many holiday calendars write a date without saying that it is one. */
const unmarkedDate =
  /^((?:DTSTART|DTEND|RECURRENCE-ID|EXDATE|RDATE)(?:;(?!VALUE)[^:;]*)*)(?=:\d{8}(?:,\d{8})*$)/i;

function readProperty(line: string) {
  const isRule = /^RRULE\b/i.test(line);
  const property = ICAL.Property.fromString(
    isRule ? line.replace(/\s/g, '') : line.replace(unmarkedDate, '$1;VALUE=DATE'),
  );
  // Some values are only checked when they are read.
  property.getValues();
  return property;
}

/**
 * Reads the calendars of an iCalendar file. An unreadable line is left out; if its event needs it,
 * the event gets the property "x-unreadable".
 */
export function readIcsComponents(text: string): Component[] {
  const calendars: Component[] = [];
  const open: Component[] = [];
  for (const line of text.replace(/\r?\n[ \t]/g, '').split(/\r?\n/)) {
    const [, edge, name = ''] = /^(BEGIN|END):([\w-]+)\s*$/i.exec(line) ?? [];
    const component = open.at(-1);
    if (edge?.toUpperCase() === 'BEGIN') {
      open.push(new ICAL.Component(name.toLowerCase()));
    } else if (edge && component) {
      open.pop();
      const parent = open.at(-1);
      if (parent) parent.addSubcomponent(component);
      else calendars.push(component);
    } else if (component && line.trim() && !/^[\w-]+:\s*$/.test(line)) {
      try {
        component.addProperty(readProperty(line));
      } catch {
        if (requiredLine.test(line)) component.addPropertyWithValue('x-unreadable', line);
      }
    }
  }
  // An unclosed component means that the end of the file is missing.
  if (open.length > 0 || calendars.length === 0) {
    throw new ServiceRefusal('calendar.invalidFile', 'This is not a complete iCalendar file.');
  }
  return calendars;
}
