import { contributeView } from '#web/service/contributions/index.ts';

const loadRuleViews = () => import('./rules/viewsForMail.tsx');

export const settingsContributions = [
  contributeView('mail.importantRules', {
    isOffered: ({ enableMailRuleV2 }) => !enableMailRuleV2,
    load: async () => (await loadRuleViews()).ImportantFilterRules,
  }),
  contributeView('mail.importantRules', {
    isOffered: ({ enableMailRuleV2 }) => Boolean(enableMailRuleV2),
    load: async () => (await loadRuleViews()).ImportantMessageRules,
  }),
];
