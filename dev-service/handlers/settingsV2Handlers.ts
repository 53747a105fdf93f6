/*
 * Stores a mailbox's settings as one record and fills gaps with defaults when reading. Reading and
 * changing are exported as functions, so other handlers can use settings without a request, and
 * both request handlers go through them.
 */
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { type Handlers, handler } from './Handler.ts';

const recordName = 'settingsV2';

/** Known keys are validated; the service stores any other scalar as it comes. */
const settings = z
  .object({
    attachmentPosition: z.string(),
    attachmentPreviewOpenMode: z.enum(['MODAL', 'NEW_TAB']),
    hideAvatarInMailList: z.boolean(),
    mailListPageSizeV2: z.literal([0, 10, 20, 50, 100]),
    pageDensity: z.enum(['COMFORTABLE', 'COMPACT']),
    sendDelaySeconds: z.number().int().min(0).max(60),
  })
  .partial()
  .catchall(z.union([z.string(), z.number(), z.boolean()]));

const defaults: z.infer<typeof settings> = {
  attachmentPosition: 'BOTTOM',
  attachmentPreviewOpenMode: 'MODAL',
  enableCheckMailFromOtherAccounts: true,
  hideAvatarInMailList: false,
  mailListPageSizeV2: 0,
  pageDensity: 'COMFORTABLE',
};

/**
 * Stored values win over defaults. A setting with neither, such as sendDelaySeconds before its
 * first change, is simply absent.
 */
export const readSettingsV2 = (mailbox: Mailbox) => ({
  ...defaults,
  ...settings.parse(mailbox.records.read(recordName) ?? {}),
});

/**
 * Merges into the full current settings, so the first change also stores the defaults. A default
 * edited later no longer reaches that mailbox.
 */
export function changeSettingsV2(mailbox: Mailbox, changes: z.infer<typeof settings>): void {
  mailbox.records.write(recordName, { ...readSettingsV2(mailbox), ...changes });
}

/**
 * Requested keys without a value are left out of the answer, not reported as errors.
 */
export const settingsV2Handlers: Handlers = {
  SettingsV2GetSettings: handler({ keys: z.array(z.string()) }, ({ keys }, { mailbox }) => ({
    settings: Object.fromEntries(
      Object.entries(readSettingsV2(mailbox)).filter(([key]) => keys.includes(key)),
    ),
  })),

  SettingsV2UpdateSettings: handler({ settings }, (parameters, { mailbox }) => {
    changeSettingsV2(mailbox, parameters.settings);
    return {};
  }),
};
