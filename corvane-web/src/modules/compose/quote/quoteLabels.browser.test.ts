import { createInstance } from 'i18next';
import { expect, it } from 'vitest';
import fr from '#web/translations/fr_FR.json' with { type: 'json' };
import { getReplyLabels } from './quoteLabels.ts';

it.each([
  [true, 'Time: 18:00 – 19:00 (Asia/Tokyo) (recurring)'],
  [false, 'Horaire\u00a0: 18:00 – 19:00 (Asia/Tokyo) (récurrent)'],
])(
  "tells when a series is, with only the user's language loaded; in English: %s",
  async (useEnglishPrefix, expected) => {
    const { init, t } = createInstance();
    await init({
      lng: 'fr_FR',
      keySeparator: false,
      nsSeparator: false,
      interpolation: { escapeValue: false },
      resources: { fr_FR: { translation: fr } },
    });
    const formatTime = (time: number, zone = { timeZone: 'UTC', utcOffsetMinutes: 0 }) =>
      new Date(time).toLocaleTimeString('fr', { timeZone: zone.timeZone, timeStyle: 'short' });
    const { describeMeeting } = getReplyLabels({ t, useEnglishPrefix, formatTime });
    const [start, end] = ['09:00', '10:00'].map((at) => Date.parse(`2027-01-07T${at}Z`));
    const timeZone = { timeZoneId: 'Asia/Tokyo', utcOffsetMinutes: 540 };
    const time = { start: start ?? 0, end: end ?? 0, allDay: false, recurrenceRule: {}, timeZone };
    const people = { required: [], optional: [], meetingRoom: [] };
    expect(describeMeeting({ ...people, time })[0]).toBe(expected);
  },
);
