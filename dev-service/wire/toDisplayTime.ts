import { dayjs } from 'corvane-utils';

/** For the fields that the service formats itself. The client puts them into its language's form. */
export const toDisplayTime = (time: number) => dayjs(time).format('YYYY-MM-DD HH:mm');
