import type { ExternalAttachment } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import type { ReactNode } from 'react';

/** Which compose options are ticked, by extension id and option key. */
export type ExtensionComposeOptionValues = Readonly<Record<string, Record<string, boolean>>>;

/** How one extension shows and opens the files of its application. */
export interface ExternalAttachmentApi {
  appId: string;
  getAddEntranceInfo?: () => { label: ReactNode; icon?: ReactNode };
  /** Lets the user pick files in the application. */
  select?: () => Promise<readonly ExternalAttachment[]>;
  render: {
    getListLabel: () => ReactNode;
    getTag?: (attachment: ExternalAttachment) => ReactNode;
    onAccess: (
      attachment: ExternalAttachment,
    ) => Partial<Record<'onDownload' | 'onPreview', () => unknown>>;
  };
}

export type AddAttachmentEntry = { type: 'normalAttachment' | 'bigAttachment'; label: string };

/** What an organisation's extensions change; `modules/extensions` computes it. */
export interface ExtensionFeatures {
  externalAttachmentApi?: readonly ExternalAttachmentApi[];
  getOnBeforeSendMailFn?: () => (mail: {
    composeOptions: ExtensionComposeOptionValues;
  }) => Promise<{ canSend: boolean; extendHeaders?: Readonly<Record<string, string>> }>;
  renderAddAttachmentEntry?: (
    entries: readonly AddAttachmentEntry[],
  ) => readonly AddAttachmentEntry[];
  /** Resolves to the new HTML body, or to undefined when no extension changes it. */
  transformMailBody?: (mail: {
    mailId: string;
    body: string;
  }) => Promise<EitherResult<string | undefined>>;
  extensionComposeOptions?: readonly {
    extensionId: string;
    options: readonly { type: string; key: string; label: string }[];
  }[];
}
