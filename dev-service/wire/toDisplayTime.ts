import { dayjs } from 'corvane-utils';

/** For the fields that the service formats itself. */
export const toDisplayTime = (time: number) => dayjs(time).format('YYYY-MM-DD HH:mm');
