import { dayjs } from 'corvane-utils';
import { getRequestLanguage, isInEnglish } from '../http/requestLanguage.ts';

/** For the fields that the service formats itself. */
export const toDisplayTime = (time: number) =>
  isInEnglish()
    ? dayjs(time).format('YYYY-MM-DD HH:mm')
    : new Date(time).toLocaleString(getRequestLanguage(), {
        calendar: 'gregory',
        dateStyle: 'medium',
        hourCycle: 'h23',
        timeStyle: 'short',
      });
