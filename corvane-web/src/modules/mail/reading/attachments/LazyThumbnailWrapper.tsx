/*
 * Delays the request for an image's URL until its wrapper comes near the viewport. An effect
 * measures the wrapper and either loads at once or leaves that to an IntersectionObserver. The URL
 * then reaches the `render` callback through the promise resource, so `render` must cope with
 * undefined before that and wherever previews aren't allowed.
 */
import { usePromiseResource } from 'corvane-component';
import type { AttachmentEntry } from 'corvane-core-sdk';
import { type ReactNode, useEffect, useRef } from 'react';
import { useAccessPolicyPermissions, useCoreSDK } from '#web/hooks/index.ts';

const marginPx = 50;

/** Gets an image attachment's URL once its card is nearly on screen, if previews are allowed. */
export function LazyThumbnailWrapper({
  attachment,
  render,
}: {
  attachment: AttachmentEntry;
  render: (url: string | undefined) => ReactNode;
}) {
  const { attachmentResourceAccessor: accessor } = useCoreSDK();
  const isAllowed = useAccessPolicyPermissions().attachmentPreview === 'allowed';
  const { resource, connectPromise, disconnect } = usePromiseResource<string>();
  const wrapper = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!isAllowed || !wrapper.current) return;
    const observer = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && load(),
      { rootMargin: `${marginPx}px`, scrollMargin: `${marginPx}px` },
    );
    function load() {
      // Observing ends with the first hit, or scrolling past again would repeat the request.
      observer.disconnect();
      connectPromise(async () => {
        const url = await accessor.getAccessibleUrl(attachment);
        return url.isOk() ? url.value : '';
      });
    }

    // In a window 800 pixels high, a top edge at 840 loads at once (840 < 850), while one at 860
    // waits for the observer.
    const { top, bottom } = wrapper.current.getBoundingClientRect();
    if (top < window.innerHeight + marginPx && bottom > -marginPx) load();
    else observer.observe(wrapper.current);
    return () => {
      observer.disconnect();
      disconnect();
    };
  }, [isAllowed, accessor, attachment, connectPromise, disconnect]);

  return <div ref={wrapper}>{render(isAllowed ? resource?.data : undefined)}</div>;
}
