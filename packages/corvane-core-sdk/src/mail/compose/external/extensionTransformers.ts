import { CorvaneLocalSupportedLangs } from 'corvane-utils';
import type { ExternalAttachment } from '../attachments/mailAttachment.ts';
import type { ExternalAttachmentTransformer, TransformerOfApps } from './externalAttachments.ts';

export interface EmbedToMailBodyHost {
  i18n: { getAppLanguage(): string };
}

/** What an extension provides to have its attachments written into mail bodies. */
export interface EmbedToMailBody {
  getListLabel(host: EmbedToMailBodyHost): string;
  getListDescription(host: EmbedToMailBodyHost): string;
  data2Html(attachment: ExternalAttachment, host: EmbedToMailBodyHost): string;
}

export interface ExternalAttachmentExtensionEntry {
  extensionId: string;
  extension: { attachments?: { externalAttachment?: { embedToMailBody?: EmbedToMailBody } } };
}

/** Collects the transformers of the extensions that embed attachments. */
export function getExternalAttachmentEmbedToMailBodyTransformerFromExtensions(
  extensions: readonly ExternalAttachmentExtensionEntry[],
  getPageLanguage: () => string,
): TransformerOfApps {
  const host: EmbedToMailBodyHost = {
    i18n: {
      getAppLanguage() {
        const language = getPageLanguage();
        return CorvaneLocalSupportedLangs.some(({ key }) => key === language) ? language : 'en';
      },
    },
  };
  const transformers = new Map<string, ExternalAttachmentTransformer>();
  for (const { extensionId, extension } of extensions) {
    const embed = extension.attachments?.externalAttachment?.embedToMailBody;
    if (!embed) continue;
    transformers.set(extensionId, {
      getListLabel: () => embed.getListLabel(host),
      getListDescription: () => embed.getListDescription(host),
      data2Html: (attachment) => embed.data2Html(attachment, host),
    });
  }
  return transformers;
}
