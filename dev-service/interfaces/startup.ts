import { text } from '../http/ServiceResponse.ts';
import { delegateOf, signedInAccount } from '../ServiceContext.ts';
import { startupInfo } from '../startup/startupInfo.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * Returns a signed-in client what it needs to configure itself, as the script that the web pages
 * load.
 */
export const startup: ServiceInterface = (context) => [
  {
    method: 'GET',
    path: '/corvane/getStartupInfo',
    handle: (request) => {
      const account = signedInAccount(context, request);
      const mailbox = account && context.mailboxOf(account.email);
      if (!mailbox) return text('Please sign in again.', 401);
      const info = startupInfo(mailbox, account, context.origin, delegateOf(context, request));
      const script = `var STARTUP_INFO=${JSON.stringify(info)};`;
      return text(script, 200, 'text/javascript');
    },
  },
];
