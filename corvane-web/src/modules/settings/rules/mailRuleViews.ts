/*
 * Both views load lazily from the same module, which these entries import only when one is first
 * rendered.
 */
import { lazy } from 'react';
import type { MailRuleViews } from '#web/hooks/index.ts';

const load = () => import('./viewsForMail.tsx');

export const mailRuleViews: MailRuleViews = {
  ImportantFilterRules: lazy(async () => ({ default: (await load()).ImportantFilterRules })),
  ImportantMessageRules: lazy(async () => ({ default: (await load()).ImportantMessageRules })),
};
