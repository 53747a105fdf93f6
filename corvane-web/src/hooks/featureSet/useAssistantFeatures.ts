import { type Switches, useSwitches } from '../globalConfig/GlobalConfigProvider.tsx';

const assistantSwitches = [
  /** Drafts, rewrites and answers mail. */
  'enableAiWriting',
  /** Shows the writing tools in a row below the editor's toolbar, instead of one button. */
  'enableAiWritingToolbar',
  /** Translates through the event stream instead of `translator.translate`. */
  'enableAiMailTranslation',
  'enableAIMailSummaryFromOrg',
  'aiMailItemTooltipEnabled',
  /** Offers to create and edit tags that the assistant applies by a rule. */
  'enableSmartTags',
  'enableAiReplyWithSuggestions',
  'replyOptionsUseOptionsBaseOnMailContentExperimental',
  'aiReplyOptionsUseDropdownAndPlaceUnderMailBody',
] as const;

export interface AssistantFeatures extends Switches<typeof assistantSwitches> {
  /** Each feature of the assistant awaits it first, and stops when the user declines. */
  confirmBeforeAi?: () => Promise<{ isConfirmed: boolean }>;
}

export const useAssistantFeatures = (): AssistantFeatures => useSwitches(assistantSwitches);
