import { CloseIcon, IconButton } from 'corvane-component';
import { readWithRetries } from 'corvane-utils';
import { type MouseEvent, useEffect, useState } from 'react';
import { styled } from 'styled-components';
import { Banner } from '#web/components/index.ts';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { waitForSafeLayoutShift } from './waitForSafeLayoutShift.ts';

const Strip = styled.section`
  display: grid;
  flex: none;
  grid-template-rows: 1fr;
  background: ${({ theme }) => theme.colorBackgroundDefault};

  @media (prefers-reduced-motion: no-preference) {
    transition: grid-template-rows 200ms ease-out;

    @starting-style {
      grid-template-rows: 0fr;
    }
  }

  > div {
    overflow: hidden;
    min-height: 0;
  }

  > div > div {
    padding: 4px 12px 4px 16px;
    border-radius: 0;
  }

  a {
    color: inherit;
    text-decoration: underline;
  }
`;

/** The service's announcements, one at a time. */
export function NoticeBanner() {
  const { t } = useTranslation();
  const { noticeSDK } = useCoreSDK();
  const { openLinkExternal } = useUserAgent();
  const [notices, setNotices] = useState<readonly string[]>([]);

  useEffect(() => {
    const loading = new AbortController();
    void readWithRetries(noticeSDK.getBannerNoticeList, loading).then(async (list) => {
      if (list.isErr() || list.value.length === 0) return;
      const { getBannerNoticeHtml } = await import('./getBannerNoticeHtml.ts');
      // The strip moves everything below the header.
      await waitForSafeLayoutShift(loading.signal);
      if (!loading.signal.aborted) setNotices(list.value.map(getBannerNoticeHtml));
    });
    return () => {
      loading.abort();
      setNotices([]);
    };
  }, [noticeSDK]);

  function openLink(event: MouseEvent) {
    event.preventDefault();
    const url = event.target instanceof Element && event.target.closest('a')?.href;
    if (url) openLinkExternal({ url });
  }

  const [html, ...later] = notices;
  if (html === undefined) return null;
  return (
    <Strip aria-label={t('notice.banner')} onClick={openLink}>
      <div>
        <Banner
          // biome-ignore lint/security/noDangerouslySetInnerHtml: getBannerNoticeHtml sanitises it.
          message={<span dangerouslySetInnerHTML={{ __html: html }} />}
          action={
            <IconButton
              size={28}
              title={t('misctext.close')}
              icon={<CloseIcon size={12} />}
              // The second click of a double click, or a held key, would close the next one unread.
              onClick={({ detail }) => detail <= 1 && setNotices(later)}
              onKeyDown={(event) => event.repeat && event.preventDefault()}
            />
          }
        />
      </div>
    </Strip>
  );
}
