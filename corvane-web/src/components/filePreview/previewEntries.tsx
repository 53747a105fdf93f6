import { type PreviewOption, PreviewOptionType, textEllipsisCss } from 'corvane-component';
import type { AttachmentSDK, PreviewableAttachment } from 'corvane-core-sdk';
import { PreviewType } from 'corvane-interface';
import { getFileExtensionByName } from 'corvane-spec';
import type { PreviewDescription } from 'corvane-utils';
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { resolveFileTypeImageSrcPath } from '#web/service/assets/index.ts';

const TitleRow = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
`;

const FileName = styled.span`
  ${textEllipsisCss}
  flex: 1;
`;

const getFileTypeImage = (fileName: string) =>
  resolveFileTypeImageSrcPath(getFileExtensionByName(fileName));

/** A file's picture and name, for the preview's header. */
export function resolvePreviewTitle(
  fileName: string,
  { iconStyle }: { iconStyle?: CSSProperties } = {},
): ReactNode {
  return (
    <TitleRow>
      <img
        src={getFileTypeImage(fileName)}
        alt={fileName}
        style={{ width: 32, height: 32, ...iconStyle }}
      />
      <FileName>{fileName}</FileName>
    </TitleRow>
  );
}

export function convertPreviewMetaToPreviewOption(
  meta: PreviewDescription,
  fileName: string,
  { unsupportedMessage }: { unsupportedMessage: string },
): PreviewOption {
  switch (meta.type) {
    case PreviewType.HTML:
      return {
        type: PreviewOptionType.Iframe,
        iframeSrc: meta.htmlSrc,
        enablePrint: meta.enablePrint,
      };
    case PreviewType.Image:
      return { type: PreviewOptionType.Image, imageSrc: meta.imageSrc, name: meta.name };
    default:
      return {
        type: PreviewOptionType.Unsupported,
        message: unsupportedMessage,
        fileName,
        iconUrl: getFileTypeImage(fileName),
      };
  }
}

const isImageName = (fileName: string) =>
  /^(?:avif|bmp|gif|jpe?g|png|webp)$/i.test(getFileExtensionByName(fileName) ?? '');

/** Never rejects: a failed request becomes an error option. */
export async function convertIAttachmentToFilePreviewOption(
  { attachmentSDK }: { attachmentSDK: Pick<AttachmentSDK, 'getPreviewMeta'> },
  attachment: PreviewableAttachment,
  language: string,
  texts: { unsupportedMessage: string },
): Promise<PreviewOption> {
  if (attachment.type === undefined && attachment.encryptKey) {
    // The service can't read the file; the main process decrypts it for an image.
    const { fileName: name, downloadUrl: imageSrc } = attachment;
    return isImageName(name) && imageSrc
      ? { type: PreviewOptionType.Image, imageSrc, name }
      : convertPreviewMetaToPreviewOption({ type: PreviewType.Unsupported }, name, texts);
  }
  const meta = await attachmentSDK.getPreviewMeta({ attachment, language });
  if (meta.isErr()) return { type: PreviewOptionType.Error, errorMessage: meta.value.message };
  const fileName = attachment.type === undefined ? attachment.fileName : attachment.filename;
  return convertPreviewMetaToPreviewOption(meta.value, fileName, texts);
}
