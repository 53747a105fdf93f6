import { useAttachmentUploadPermissions, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { BodyLink } from '../body/createBodyLink.ts';
import { generatePallDocLinkHtml } from '../body/generatePallDocLinkHtml.ts';
import type { MailComposer } from '../composer/useMailComposer.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import {
  type PendingPallDoc,
  useMailComposePallDocSelector,
} from './useMailComposePallDocSelector.tsx';

type DocumentLink = { accessLink: string; name: string; iconUrl: string };

/** Adds the chosen online documents as links where possible, and otherwise as files. */
export function useOnlineDocuments(composer: Composer, mail: MailComposer, body: BodyLink) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { normalAttachmentUploadPermission } = useAttachmentUploadPermissions();

  async function addLinks(links: readonly DocumentLink[]) {
    if (!composer.value.mailData.subject.trim()) mail.setSubject(links[0]?.name ?? '');
    body.insertHtml(
      generatePallDocLinkHtml(
        links.map(({ accessLink, name, iconUrl }) => ({ url: accessLink, title: name, iconUrl })),
      ),
    );
    await body.flush();
    await mail.saveDraft({ isSilence: true });
  }

  async function addFile({ name, downloadInfo }: PendingPallDoc) {
    const source = downloadInfo?.isOk() ? downloadInfo.value : undefined;
    const content = source && (await download(source.downloadUrl));
    if (content) mail.appendAttachment(new File([content], source.fileName));
    else void message.error(t('compose.document.failed', { name }));
  }

  return useMailComposePallDocSelector({
    addLinks: mail.mailData.body.contentType === 'html',
    addFiles: normalAttachmentUploadPermission === 'allowed',
    async onSelect(documents) {
      const links = documents.flatMap(({ accessLink, name, iconUrl }) =>
        accessLink?.isOk() ? { accessLink: accessLink.value, name, iconUrl } : [],
      );
      if (links.length > 0) await addLinks(links);
      await Promise.all(documents.filter(({ addType }) => addType !== 'link').map(addFile));
    },
  });
}

function download(url: string): Promise<Blob | undefined> {
  return fetch(url, { credentials: 'omit' })
    .then((response) => (response.ok ? response.blob() : undefined))
    .catch(() => undefined);
}
