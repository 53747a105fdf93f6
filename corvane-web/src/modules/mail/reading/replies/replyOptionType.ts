import type { FeatureSet } from '#web/hooks/index.ts';

export function getReplyOptionType(features: Partial<FeatureSet>) {
  if (features.enableAiReplyWithSuggestions) return 'ai-panel';
  if (features.replyOptionsUseOptionsBaseOnMailContentExperimental) return 'experimental';
  return features.aiReplyOptionsUseDropdownAndPlaceUnderMailBody ? 'dropdown' : 'default';
}
