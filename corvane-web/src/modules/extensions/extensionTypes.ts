import type { EmbedToMailBody, ExternalAttachment } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import type { ReactNode } from 'react';
import type { AddAttachmentEntry, ExternalAttachmentApi } from '#web/hooks/index.ts';

export type GatewayRequest = (
  path: string,
  options: { method: 'GET' | 'POST'; body?: object },
) => Promise<EitherResult<unknown>>;

/** All that an extension may use of the application. */
export interface ExtensionHost {
  isMobile: boolean;
  request: { gateway: GatewayRequest };
  mail: { getHeaders(mailId: string): Promise<EitherResult<Readonly<Record<string, string>>>> };
  i18n: { getAppLanguage(): string };
}

export type ComposeOption = { type: string; key: string; label: string };
export type MailBodyToTransform = { mailId: string; body: string };
export type BeforeSendResult = { canSend: boolean; extendHeaders?: Record<string, string> };

interface ExternalAttachmentExtension {
  renderAddAttachmentsEntry?: (host: ExtensionHost) => { label: ReactNode; icon?: ReactNode };
  onSelect: NonNullable<ExternalAttachmentApi['select']>;
  render: {
    getListLabel(host: ExtensionHost): ReactNode;
    getTag?: (attachment: ExternalAttachment, host: ExtensionHost) => ReactNode;
  };
  onAccess: {
    canDownload(attachment: ExternalAttachment): boolean;
    canPreview(attachment: ExternalAttachment): boolean;
    onDownload(attachment: ExternalAttachment, host: ExtensionHost): unknown;
    onPreview(attachment: ExternalAttachment, host: ExtensionHost): unknown;
  };
  embedToMailBody?: EmbedToMailBody;
}

/**
 * What a module of one organisation can change, and all that it can. The client's own features join
 * each other's views through `service/contributions`.
 */
export interface Extension {
  /** `mount` returns its cleanup. */
  overlay?: { mount(container: HTMLElement, host: ExtensionHost): () => void };
  watermark?: {
    /** Resolves to undefined to leave the body to the next extension. */
    transformMailBody?(mail: MailBodyToTransform, host: ExtensionHost): Promise<string | undefined>;
  };
  compose?: {
    getComposeOptions?(host: ExtensionHost): Promise<readonly ComposeOption[]>;
    onBeforeSendMail?(mail: { composeOptions: Record<string, boolean> }): Promise<BeforeSendResult>;
  };
  attachments?: {
    renderAddAttachmentEntry?(
      entries: readonly AddAttachmentEntry[],
      host: ExtensionHost,
    ): readonly AddAttachmentEntry[];
    externalAttachment?: ExternalAttachmentExtension;
  };
}

export type ExtensionEntry = { extensionId: string; extension: Extension };
