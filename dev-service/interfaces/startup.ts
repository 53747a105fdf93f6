import { text } from '../http/ServiceResponse.ts';
import { signedInAccount } from '../ServiceContext.ts';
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
      const script = `var STARTUP_INFO=${JSON.stringify(startupInfo(mailbox, account, context.origin))};`;
      return text(script, 200, 'text/javascript');
    },
  },
];
