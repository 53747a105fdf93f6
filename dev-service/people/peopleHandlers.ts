/*
 * Joins the handler tables for contacts, directory, groups, recipients and shared entries into one
 * table. It defines no handler itself: a handler added to a listed table is picked up here, while
 * a new table has to be passed to mergeTables.
 */
import { mergeTables } from 'corvane-interface';
import type { Handlers } from '../handlers/Handler.ts';
import { contactFolderHandlers } from './contactFolderHandlers.ts';
import { contactHandlers } from './contactHandlers.ts';
import { directoryHandlers } from './directoryHandlers.ts';
import { groupHandlers } from './groupHandlers.ts';
import { mailGroupHandlers } from './mailGroupHandlers.ts';
import { contactImportHandlers } from './peopleFiles.ts';
import { recipientHandlers } from './recipientHandlers.ts';
import { sharedContactHandlers } from './sharedContactHandlers.ts';

export const peopleHandlers: Handlers = mergeTables(
  contactFolderHandlers,
  contactHandlers,
  contactImportHandlers,
  directoryHandlers,
  groupHandlers,
  mailGroupHandlers,
  recipientHandlers,
  sharedContactHandlers,
);
