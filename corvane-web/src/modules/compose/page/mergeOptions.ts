import type { ReactNode } from 'react';
import type { VariableContext } from '#web/modules/editor/index.ts';
import type { SendDialogs } from '../composer/useSendDialogs.ts';
import type { SubjectFieldProps } from '../fields/SubjectField.tsx';

/** What a mail merge checks before the compose page sends or saves. */
export interface MergeChecks {
  /** Runs once the composer holds the body. Undefined stops the send. */
  confirmSend: (
    dialogs: SendDialogs,
  ) => Promise<
    { skipMissingAttachmentReminder: boolean; sheetRecipients: readonly string[] } | undefined
  >;
  confirmSave: () => Promise<boolean>;
}

/** What a mail merge adds to the compose page, or shows in place of its parts. */
export interface MergeSlots {
  actions: ReactNode;
  /** In place of the recipient fields. */
  rows: readonly { label: string; content: ReactNode }[];
  renderSubject: (field: SubjectFieldProps) => ReactNode;
  /** Must keep its identity, or the editor renders with the page. */
  variableContext: VariableContext;
}
