import type { BasicError } from './result.ts';

/** Whether the service no longer has what the request was about. */
export const isNotFound = ({ code }: Pick<BasicError, 'code'>) => /not_?found$/i.test(code);
