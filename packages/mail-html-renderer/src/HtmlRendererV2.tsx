import { useEffectEvent, useInsertionEffect, useLayoutEffect, useRef } from 'react';
import { type BodyEventOptions, listenToBodyEvents } from './frame/bodyEvents.ts';
import { zoomingLayout } from './frame/bodyLayout.ts';
import { setSelectionLock } from './frame/bodyStyles.ts';
import { acquireFrame, type BodyFrame, releaseFrame } from './frame/framePool.ts';
import { showBody } from './frame/showBody.ts';
import type { BodySourceOptions } from './prepare/prepareBody.ts';
import { prepareWhenIdle } from './prepare/prepareWhenIdle.ts';

export interface HtmlRendererV2Props extends BodyEventOptions, BodySourceOptions {
  /** The mail's HTML as received. */
  body: string;
  /** The frame's accessible name. */
  title: string;
  autoDarkMode?: boolean;
  /** Lets nothing load from the network. */
  blockRemoteContent?: boolean;
  /** Called with the frame's body element once the whole mail is in it; it is new every time. */
  onRendered?: (body: HTMLElement) => void;
}

/**
 * Shows untrusted mail HTML, sanitised, in a sandboxed frame as high as its content. It needs no
 * account or provider. Keep `hostImageProtocols` stable between renders.
 */
export function HtmlRendererV2(props: HtmlRendererV2Props) {
  const { body, title, absoluteUrlPrefix, hostImageProtocols, blockRemoteContent } = props;
  const { autoDarkMode = false, disableBodySelection = false } = props;
  const hostRef = useRef<HTMLDivElement>(null);
  const frameRef = useRef<BodyFrame>(undefined);
  const takePreparedRef = useRef<() => Document | undefined>(undefined);
  const getProps = useEffectEvent(() => props);

  // Unlike other effects, this one also runs where a mail is rendered ahead, out of sight.
  useInsertionEffect(() => {
    const takePrepared = prepareWhenIdle(body, { absoluteUrlPrefix, hostImageProtocols });
    takePreparedRef.current = takePrepared;
    return () => void takePrepared();
  }, [body, absoluteUrlPrefix, hostImageProtocols]);

  useLayoutEffect(() => {
    const host = hostRef.current;
    const frame = host && acquireFrame(host, { hostImageProtocols, blockRemoteContent });
    if (!frame) return;
    frameRef.current = frame;
    frame.element.title = getProps().title;
    const stopListening = listenToBodyEvents(frame.element, frame.bodyDocument, () => getProps());
    const stopShowing = showBody(frame, {
      html: body,
      prepared: takePreparedRef.current?.(),
      autoDarkMode,
      layout: zoomingLayout,
      absoluteUrlPrefix,
      hostImageProtocols,
      isSelectionLocked: () => getProps().disableBodySelection ?? false,
      onRendered: (root) => getProps().onRendered?.(root),
      onHeightChange: (height) => host.style.setProperty('height', `${height}px`),
    });
    return () => {
      stopShowing();
      stopListening();
      frameRef.current = undefined;
      releaseFrame(frame);
    };
  }, [body, autoDarkMode, absoluteUrlPrefix, hostImageProtocols, blockRemoteContent]);

  useLayoutEffect(() => {
    const frame = frameRef.current;
    if (!frame) return;
    frame.element.title = title;
    setSelectionLock(frame.bodyDocument, disableBodySelection);
  }, [title, disableBodySelection]);

  return <div ref={hostRef} data-mail-body="html" />;
}
