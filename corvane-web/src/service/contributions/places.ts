import type { MailDetail, MailSDK } from 'corvane-core-sdk';
import type { BasicError } from 'corvane-err-utils';
import type { Person } from 'corvane-spec';
import type { CSSProperties, ReactNode } from 'react';
import type { FeedGenerator } from '#web/service/assistant/index.ts';
import type {
  BodyInstance,
  ClassicEditorInstance,
  EditorAssistant,
  EditorInstance,
} from '#web/service/bodyEditor/index.ts';

/** Where a feature can render a view inside another feature's, and the props that it gets there. */
export interface ViewPlaces {
  /** Beside the main window's tabs, for what lies over the whole page. */
  'window.overlay': object;
  /** The user's own rules, for the dialog that says what counts as important mail. */
  'mail.importantRules': ImportantRulesProps;
  /** Between an open mail's header and its body, for what the reader should see first. */
  'mail.aboveBody': { mail: MailDetail };
  /** Below the body and the reply buttons of an open mail. */
  'mail.belowBody': { mail: MailDetail };
  /** Beside the reply buttons of an open mail, where the account has reply suggestions. */
  'mail.replySuggestions': ReplySuggestionsProps;
  /**
   * To the right of a compose window's rich-text editor, once that runs: a panel with a width of its
   * own, or nothing visible, for what works on the editor itself.
   */
  'compose.besideEditor': BesideEditorProps;
  /** The same for users who prefer the classic editor. */
  'compose.besideClassicEditor': { editor: ClassicEditorInstance };
  /** The writing assistant of a compose window, once its rich-text editor runs. */
  'compose.assistant': ComposeAssistantPlaceProps;
}

/** Where a feature can add a command to another feature's menu, and what the command acts on. */
export interface CommandPlaces {
  /** The menus of an open mail, also inside a conversation. Encrypted mail has none of them. */
  'mail.menu': { mailId: string };
  /** What can be done with an open mail in another product. */
  'mail.collaborate': { mailId: string };
  /** The same where it hands the mail on, which the organisation's policy can deny. */
  'mail.share': { mailId: string };
}

/** The user's own rules that mark mail as important. */
export interface CustomRuleResource {
  isLoading: boolean;
  /** The label of each row's button. */
  actionLabel: string;
  error?: BasicError;
  reload?: () => unknown;
  rules: readonly { id: string; name: string; onEdit: () => void }[];
  onAdd: () => void;
}

/** The view renders the dialogs that it opens beside its children. */
export type ImportantRulesProps = { children: (rules: CustomRuleResource) => ReactNode };

type Composer = ReturnType<MailSDK['createComposeNewMailRM']>;

export interface BesideEditorProps {
  composer: Composer;
  editor: EditorInstance;
  isCompact: boolean;
}

export interface ComposeAssistantPlaceProps {
  composer: Composer;
  editor: BodyInstance;
  isCompact: boolean;
  /** Gives the editor's toolbar its assistant items. Pass undefined to take them away. */
  setAssistant: (assistant: EditorAssistant | undefined) => void;
}

export interface AiReplySelection {
  aiFeedGenerator: FeedGenerator;
  needUserPrompt?: boolean;
  placeholder?: string;
}

export interface ReplySuggestionsProps {
  mailData: MailDetail;
  containerStyle?: CSSProperties;
  currentUser?: Partial<Person>;
  /** Opens a reply whose assistant panel starts with the selection. */
  onAiReplySelect: (selection: AiReplySelection) => void;
}
