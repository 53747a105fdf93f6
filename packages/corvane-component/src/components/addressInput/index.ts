export {
  ControlledMailBoxInput,
  type ControlledMailBoxInputHandle,
  type ControlledMailBoxInputProps,
} from './ControlledMailBoxInput.tsx';
export { labelListbox } from './labelListbox.ts';
export type { MailboxInputRules } from './readMailboxes.ts';
export type { MailboxSuggestion, SuggestionSource } from './suggestion.ts';
export { useIsComposing } from './useIsComposing.ts';
