import { mergeTables } from 'corvane-interface';
import { accountHandlers } from './accountHandlers.ts';
import { composeHandlers } from './composeHandlers.ts';
import { gatewayListHandlers } from './gatewayListHandlers.ts';
import type { Handlers } from './Handler.ts';
import { listHandlers } from './listHandlers.ts';
import { mailActionHandlers } from './mailActionHandlers.ts';
import { navigationHandlers } from './navigationHandlers.ts';
import { peopleHandlers } from './peopleHandlers.ts';
import { readingHandlers } from './readingHandlers.ts';
import { taskHandlers } from './taskHandlers.ts';

/** Every request key that the service answers; a new area gets a file of its own and a line here. */
export const handlers: Handlers = mergeTables(
  readingHandlers,
  listHandlers,
  gatewayListHandlers,
  mailActionHandlers,
  composeHandlers,
  navigationHandlers,
  accountHandlers,
  peopleHandlers,
  taskHandlers,
);
