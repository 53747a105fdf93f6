import { signedInMailbox } from '../ServiceContext.ts';
import { envelopes } from './envelopes.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/** A real server drops its cached user profile here. This one caches nothing, so it only validates. */
export const refreshContext: ServiceInterface = (context) => [
  {
    method: 'POST',
    path: '/ajax/navigate/refreshContext.txt',
    async handle(request) {
      if (!signedInMailbox(context, request)) return envelopes.webmail.notSignedIn();
      const { refreshUser } = await request.parameters();
      return refreshUser === '1'
        ? envelopes.webmail.success({})
        : envelopes.webmail.wrongParameters('refreshUser must be "1".');
    },
  },
];
