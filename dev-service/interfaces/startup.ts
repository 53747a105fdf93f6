import { text } from '../http/ServiceAnswer.ts';
import { startupInfo } from '../startup/startupInfo.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/** Gives a signed-in client what it needs to configure itself, as the script that the web pages load. */
export const startup: ServiceInterface = ({ accounts, tokens }) => [
  {
    method: 'GET',
    path: '/corvane/getStartupInfo',
    handle: ({ accessToken }) => {
      const email = accessToken && tokens.ownerOf(accessToken);
      const account = email && accounts.find(email);
      if (!account) return text('Please sign in again.', 401);
      const script = `var STARTUP_INFO=${JSON.stringify(startupInfo(account))};`;
      return text(script, 200, 'text/javascript');
    },
  },
];
