import { CorVaneMenuItem, useContextMenu } from 'corvane-component';
import { normalizeUrl } from 'corvane-utils';
import { asElement, resolveLinkAddress, toPagePosition } from 'mail-html-renderer';
import { useEffect, useEffectEvent } from 'react';
import { getMailtoAddresses, isMailtoUri, useCopyText } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { findInternalLink } from './actions/internalLinks.ts';
import { getAssociatedIframe } from './getAssociatedIframe.ts';
import type { useBodyImages } from './images/useBodyImages.ts';

interface BodyMenuOptions {
  openLink: (url: string) => unknown;
  images: ReturnType<typeof useBodyImages>;
  disableBodySelection?: boolean;
}

/** The context menu of links and images, for which the desktop has no browser menu. */
export function useBodyMenu(root: HTMLElement | undefined, options: BodyMenuOptions) {
  const { openLink, images, disableBodySelection } = options;
  const { t } = useTranslation();
  const copyText = useCopyText();
  const { openContextMenu, contextMenuHolder } = useContextMenu();

  function getLinkItems(target: Element) {
    const url = findInternalLink(target) ? undefined : normalizeUrl(resolveLinkAddress(target));
    if (!url || url.startsWith('#')) return [];
    const isMailto = isMailtoUri(url);
    const copied = isMailto ? getMailtoAddresses(url) : url;
    return [
      <CorVaneMenuItem key="open" onClick={() => openLink(url)}>
        {t(isMailto ? 'people.card.sendMail' : 'mail.body.link.open')}
      </CorVaneMenuItem>,
      <CorVaneMenuItem key="copy" onClick={() => copyText(copied)}>
        {t(isMailto ? 'mail.account.copyAddress' : 'mail.body.link.copy')}
      </CorVaneMenuItem>,
    ];
  }

  function getImageItems(target: Element) {
    if (target.localName !== 'img' || !target.getAttribute('src')) return [];
    const image = target as HTMLImageElement;
    const { preview, copy, download } = images;
    return [
      <CorVaneMenuItem key="preview" onClick={() => preview(image)}>
        {t('mail.body.image.preview')}
      </CorVaneMenuItem>,
      copy && (
        <CorVaneMenuItem key="copyImage" onClick={() => copy(image)}>
          {t('mail.body.image.copy')}
        </CorVaneMenuItem>
      ),
      download && (
        <CorVaneMenuItem key="download" onClick={() => download(image)}>
          {t('mail.body.image.download')}
        </CorVaneMenuItem>
      ),
    ];
  }

  const handleContextMenu = useEffectEvent((event: MouseEvent) => {
    const target = asElement(event.target);
    const frame = target && getAssociatedIframe(target);
    // Selected text has a menu of its own.
    const isTaken = event.defaultPrevented || target?.ownerDocument.getSelection()?.toString();
    if (!frame || isTaken || disableBodySelection) return;
    const items = [...getLinkItems(target), ...getImageItems(target)];
    if (items.length === 0) return;
    const preventDefault = () => event.preventDefault();
    openContextMenu({ ...toPagePosition(event, frame), target: frame, preventDefault }, { items });
  });

  useEffect(() => {
    if (!root) return;
    const listener = (event: MouseEvent) => handleContextMenu(event);
    root.addEventListener('contextmenu', listener);
    return () => root.removeEventListener('contextmenu', listener);
  }, [root]);

  return contextMenuHolder;
}
