import { AIWritingLOutlinedIcon } from 'corvane-component';
import {
  type Contribution,
  contributeCommand,
  contributeView,
} from '#web/service/contributions/index.ts';
import { UserTrackingId } from '#web/service/tracking/index.ts';
import { DigestSlot } from './digest/DigestSlot.tsx';
import { requestDigest } from './digest/digestRequests.ts';

export const assistantContributions: readonly Contribution[] = [
  contributeView('compose.assistant', {
    isOffered: ({ enableAiWriting }) => Boolean(enableAiWriting),
    load: async () => (await import('./compose/ComposeAssistantEntry.tsx')).ComposeAssistantEntry,
  }),
  contributeView('mail.aboveBody', {
    isOffered: ({ enableAIMailSummaryFromOrg }) => Boolean(enableAIMailSummaryFromOrg),
    load: async () => DigestSlot,
  }),
  contributeCommand('mail.menu', {
    isOffered: ({ enableAIMailSummaryFromOrg }) => Boolean(enableAIMailSummaryFromOrg),
    titleKey: 'ai.digest.command',
    Icon: AIWritingLOutlinedIcon,
    tracking: UserTrackingId.AiSummary,
    load:
      async () =>
      ({ mailId }, { showError }) => {
        if (requestDigest(mailId)) return;
        const reason = 'The mail has no place for a summary.';
        showError({ code: 'ai:no-digest', reason }, 'ai.digest.unavailable');
      },
  }),
  contributeView('mail.replySuggestions', {
    // The panel below the body offers the same.
    isOffered: ({ enableAiWriting, enableAiReplyWithSuggestions }) =>
      Boolean(enableAiWriting && !enableAiReplyWithSuggestions),
    load: async () => (await import('./replies/ReplyOptions.tsx')).ReplyOptions,
  }),
  contributeView('mail.belowBody', {
    isOffered: ({ enableAiWriting, enableAiReplyWithSuggestions }) =>
      Boolean(enableAiWriting && enableAiReplyWithSuggestions),
    load: async () => (await import('./replies/MailDetailAiPanel.tsx')).MailDetailAiPanel,
  }),
];
