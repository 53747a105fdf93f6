import type { MailBoxDisplayItem } from 'corvane-utils';
import type { ReactNode, Ref } from 'react';
import type { EditorAssistant } from '#web/service/bodyEditor/index.ts';
import type { SearchPeople } from '../mentions/MentionPanel.tsx';
import type { ComposeEditorHandle, RoosterEditorProps } from '../types.ts';
import type { VariableContext } from '../variables/variablePlugin.ts';

type OwnedProps = 'ref' | 'toolbarConfig' | 'toolbarItems' | 'renderUnderBody' | 'onEditorDispose';

export interface MailEditorProps extends Omit<RoosterEditorProps, OwnedProps> {
  /** Its `getContent` always includes a folded quote. */
  ref?: Ref<ComposeEditorHandle>;
  /** Called at unmount, while the body can still be read through the given handle. */
  onEditorDispose?: (handle: ComposeEditorHandle) => void;
  /** Keeps the quoted mail out of the editor until the user unfolds it. Read once, at mount. */
  collapseQuote: boolean;
  searchPeople: SearchPeople;
  onMentionSelect?: (people: MailBoxDisplayItem[]) => void;
  openLinkExternal: (link: { url: string }) => unknown;
  /** Toolbar items of the compose window; build them from `ToolbarButton`. */
  signatureItem?: ReactNode;
  /** The template entrance, while a template context is active. */
  templateItem?: ReactNode;
  toolbarExtra?: readonly ReactNode[];
  activeVariableContext?: VariableContext;
  enableAi?: EditorAssistant;
}
