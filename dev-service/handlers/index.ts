import { mergeTables } from 'corvane-interface';
import { peopleHandlers } from '../people/peopleHandlers.ts';
import { proofreadingHandlers } from '../proofreading/proofreadingHandlers.ts';
import { templateHandlers } from '../templates/templateHandlers.ts';
import { accountHandlers } from './accountHandlers.ts';
import { auditHandlers } from './auditHandlers.ts';
import { calendarHandlers } from './calendar/index.ts';
import { composeHandlers } from './composeHandlers.ts';
import { driveChangeHandlers } from './driveChangeHandlers.ts';
import { driveReadingHandlers } from './driveReadingHandlers.ts';
import { driveUploadHandlers } from './driveUploadHandlers.ts';
import { gatewayListHandlers } from './gatewayListHandlers.ts';
import type { Handlers } from './Handler.ts';
import { incrementHandlers } from './incrementHandlers.ts';
import { listHandlers } from './listHandlers.ts';
import { mailActionHandlers } from './mailActionHandlers.ts';
import { mailBodyHandlers } from './mailBodyHandlers.ts';
import { mailMergeHandlers } from './mailMergeHandlers.ts';
import { navigationHandlers } from './navigationHandlers.ts';
import { noticeHandlers } from './noticeHandlers.ts';
import { previewHandlers } from './previewHandlers.ts';
import { readingHandlers } from './readingHandlers.ts';
import { senderListHandlers } from './senderListHandlers.ts';
import { sendingAidHandlers } from './sendingAidHandlers.ts';
import { settingsHandlers } from './settings/index.ts';
import { settingsV2Handlers } from './settingsV2Handlers.ts';
import { signatureHandlers } from './signatureHandlers.ts';
import { smartTagHandlers } from './smartTagHandlers.ts';
import { smimeHandlers } from './smimeHandlers.ts';
import { tagHandlers } from './tagHandlers.ts';
import { taskHandlers } from './taskHandlers.ts';
import { watermarkHandlers } from './watermarkHandlers.ts';

/**
 * Every request key that the service handles; a new area gets a file of its own and a line here.
 */
export const handlers: Handlers = mergeTables(
  readingHandlers,
  listHandlers,
  gatewayListHandlers,
  mailActionHandlers,
  mailBodyHandlers,
  composeHandlers,
  sendingAidHandlers,
  mailMergeHandlers,
  proofreadingHandlers,
  signatureHandlers,
  driveReadingHandlers,
  driveChangeHandlers,
  driveUploadHandlers,
  navigationHandlers,
  incrementHandlers,
  accountHandlers,
  peopleHandlers,
  previewHandlers,
  senderListHandlers,
  settingsHandlers,
  settingsV2Handlers,
  smartTagHandlers,
  smimeHandlers,
  tagHandlers,
  taskHandlers,
  templateHandlers,
  auditHandlers,
  calendarHandlers,
  noticeHandlers,
  watermarkHandlers,
);
