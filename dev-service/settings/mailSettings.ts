import { AntiSpamLevel, AutoForwardAction, SpamAction } from 'corvane-interface';
import type {
  AutoReplySettings,
  ImportantMailInfo,
  RpcAntiSpamSettings,
  RpcPopAccount,
} from 'corvane-request-routes';
import { defineRecord } from './defineRecord.ts';

export const antiSpam = defineRecord<RpcAntiSpamSettings>('antiSpam', {
  antiSpamLevel: AntiSpamLevel.Medium,
  actionForSpam: SpamAction.KeepInSpamBox,
  spamReport: true,
});

export const autoReply = defineRecord<AutoReplySettings>('autoReply', {
  enabled: false,
  autoReplyContent: '',
  autoReplyBegin: 0,
  autoReplyEnd: 0,
  onlyReplyToContacts: false,
});

/** Each sender gets the automatic reply once, until the reply is saved again. */
export const autoRepliedSenders = defineRecord<string[]>('autoRepliedSenders', []);

export const autoForward = defineRecord<{
  action: AutoForwardAction;
  targets: { itemId: string; email: string; isOn: boolean }[];
}>('autoForward', { action: AutoForwardAction.Reserve, targets: [] });

export const importantMail = defineRecord<ImportantMailInfo>('importantMail', {
  enabled: true,
  fromVipContacts: true,
  fromManager: false,
  onlyToMe: false,
  highPriority: true,
});

export const popAccounts = defineRecord<RpcPopAccount[]>('popAccounts', []);

/** The secret part of the published calendar's URL; empty while it is closed. */
export const internetCalendarId = defineRecord('internetCalendarId', '');
