import { type Contribution, contributeView } from '#web/service/contributions/index.ts';

export const assistantContributions: readonly Contribution[] = [
  contributeView('compose.besideEditor', {
    isOffered: ({ enableAiWriting }) => Boolean(enableAiWriting),
    load: async () => (await import('./compose/ComposeAssistantEntry.tsx')).ComposeAssistantEntry,
  }),
];
