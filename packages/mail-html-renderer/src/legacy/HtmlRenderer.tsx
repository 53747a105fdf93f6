/*
 * Shows a mail body by mounting a MailBodyIframe in a div from a layout effect, outside React's
 * own tree. The first effect builds a new frame when the body or an option it is built with
 * changes, and disposes of the old one. The second passes title and selection lock to the frame
 * that the first left in frameRef, so it has to stay after it.
 */
import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import type { HtmlRendererV2Props } from '../HtmlRendererV2.tsx';
import { limitDeepImages, stripIframeBodyPositioning } from './bodyPositions.ts';
import { MailBodyIframe } from './MailBodyIframe.ts';

export interface HtmlRendererProps extends HtmlRendererV2Props {
  /** The button that shows a scaled table in its own size. Without a label there is none. */
  previewLabel?: string;
}

/** The older view of a mail body, in place of `HtmlRendererV2`. */
export function HtmlRenderer(props: HtmlRendererProps) {
  const { body, title, absoluteUrlPrefix, hostImageProtocols, blockRemoteContent } = props;
  const { autoDarkMode = false, disableBodySelection = false, previewLabel } = props;
  const hostRef = useRef<HTMLDivElement>(null);
  const frameRef = useRef<MailBodyIframe>(undefined);
  // Gives the frame's callbacks the latest props without making them a dependency, so a new
  // callback from the parent does not rebuild the frame.
  const getProps = useEffectEvent(() => props);

  useLayoutEffect(() => {
    const host = hostRef.current;
    if (!host) return;
    const frame = new MailBodyIframe({
      cfg_dom_node: host,
      cfg_frame_options: { hostImageProtocols, blockRemoteContent },
      cfg_get_event_options: () => getProps(),
      cfg_source_options: { absoluteUrlPrefix, hostImageProtocols },
      cfg_auto_dark_mode: autoDarkMode,
      cfg_enable_table_cell_wrap: true,
      cfg_preview_label: previewLabel,
      cfg_on_height_change: (height) => host.style.setProperty('height', `${height}px`),
    });
    frameRef.current = frame;
    frame.getIframe().title = getProps().title;
    // Has to be set before reloadContent, which renders all but large bodies synchronously and
    // calls this on the way.
    frame._afterRenderIframe = (root) => {
      // Looking at every element takes time, and few mails position any.
      if (/absolute|fixed/i.test(body)) stripIframeBodyPositioning(root);
      limitDeepImages(root);
      getProps().onRendered?.(root);
    };
    frame.setMailData(
      { html: true, body },
      { disableBodySelection: getProps().disableBodySelection },
    );
    frame.reloadContent();
    return () => {
      frameRef.current = undefined;
      frame.dispose();
    };
  }, [body, autoDarkMode, absoluteUrlPrefix, hostImageProtocols, blockRemoteContent, previewLabel]);

  useLayoutEffect(() => {
    const frame = frameRef.current;
    if (!frame) return;
    frame.getIframe().title = title;
    frame.syncDisableBodySelection(disableBodySelection);
  }, [title, disableBodySelection]);

  return <div ref={hostRef} data-mail-body="html" />;
}
