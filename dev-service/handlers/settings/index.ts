/*
 * Joins the handler tables of the settings area into the single table that the rest of the server
 * can use. A request defined in one of those tables is reachable through here only if its table is
 * both imported and listed, and names must stay unique across them, since the result has one
 * handler per name.
 */
import { mergeTables } from 'corvane-interface';
import type { Handlers } from '../Handler.ts';
import { accessHandlers } from './accessHandlers.ts';
import { activityLogHandlers } from './activityLogHandlers.ts';
import { clientPasswordHandlers } from './clientPasswordHandlers.ts';
import { delegationHandlers } from './delegationHandlers.ts';
import { identityHandlers } from './identityHandlers.ts';
import { integratedAppHandlers } from './integratedAppHandlers.ts';
import { mailSettingsHandlers } from './mailSettingsHandlers.ts';
import { migrationHandlers } from './migrationHandlers.ts';
import { popAccountHandlers } from './popAccountHandlers.ts';
import { ruleHandlers } from './ruleHandlers.ts';

export const settingsHandlers: Handlers = mergeTables(
  accessHandlers,
  activityLogHandlers,
  clientPasswordHandlers,
  delegationHandlers,
  identityHandlers,
  integratedAppHandlers,
  mailSettingsHandlers,
  migrationHandlers,
  popAccountHandlers,
  ruleHandlers,
);
