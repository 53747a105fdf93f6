import { Children, useImperativeHandle, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { styled, useTheme } from 'styled-components';
import { useLatest } from '#web/hooks/useLatest.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { ComposeEditorHandle } from '#web/service/bodyEditor/index.ts';
import { BodyPlaceholder } from '../core/BodyPlaceholder.tsx';
import { usePallDocPlugin } from '../mailEditor/usePallDocPlugin.ts';
import { MentionPanel } from '../mentions/MentionPanel.tsx';
import { ShowQuoteButton } from '../quote/ShowQuoteButton.tsx';
import { useCollapseQuote } from '../quote/useCollapseQuote.ts';
import { AssistantButton } from '../toolbar/AssistantButton.tsx';
import { InsertVariableButton } from '../variables/InsertVariableButton.tsx';
import { type ClassicSession, createClassicSession } from './createClassicSession.ts';
import type { PureEditorProps } from './pureEditorProps.ts';
import { toPageAnchor } from './toPageAnchor.ts';
import { useEditorMentionPlugin } from './useEditorMentionPlugin.ts';
import { useRavelinToolbarPlugin } from './useRavelinToolbarPlugin.tsx';
import { useVariableDetectionPlugin } from './useVariableDetectionPlugin.tsx';

const Container = styled.div`
  display: flex;
  flex-direction: column;
  min-height: 0;

  .e_editor_toolbar_wrap {
    flex: none;
    border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  }

  .e_editor_container_wrap {
    position: relative;
    flex: 1;
    order: 2;
    min-height: 160px;
  }

  .e_editor_body_holder {
    position: absolute;
    inset: 0;
  }

  .e_editor_iframe {
    display: block;
    width: 100%;
    height: 100%;
    border: 0;
    background: #fff;
    box-sizing: border-box;
    color-scheme: light;
  }

  /* Shows the mail in dark colors, and leaves the real ones alone. */
  &[data-dark='true'] .e_editor_iframe {
    background: #e4e7eb;
    filter: invert(1) hue-rotate(180deg);
  }

  .e_editor_help_iframe {
    position: absolute;
    inset: 0;
    width: 100%;
    border: 0;
    visibility: hidden;
  }
`;

const UnderBody = styled.div`
  order: 3;
  display: flex;
  flex: none;
  padding-top: 8px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

/** Between the toolbar and the text. */
const UnderToolbar = styled.div`
  order: 1;
  flex: none;
`;

const collectDelayMs = 150;

/** The compose window's classic editor, for users who have switched the newer one off. */
export function PureEditor(props: PureEditorProps) {
  const { t, i18n } = useTranslation();
  const isDarkMode = useTheme().colorScheme === 'dark';
  const element = useRef<HTMLDivElement>(null);
  const handle = useRef<ComposeEditorHandle>(null);
  const [session, setSession] = useState<ClassicSession>();
  const quote = useCollapseQuote({
    disabled: !props.collapseQuote,
    initialContent: props.initialContent,
  });
  const mentions = useEditorMentionPlugin(session, props.onMentionSelect);
  const variables = useVariableDetectionPlugin(session, props.activeVariableContext);
  usePallDocPlugin({
    editorDiv: session?.editor.getBody(),
    openLinkExternal: props.openLinkExternal,
  });

  const { enableAi: assistant } = props;
  const hostItems = [
    useRavelinToolbarPlugin({
      pluginName: 'assistant',
      content:
        assistant?.mode === 'ai-button' ? <AssistantButton {...assistant} /> : assistant?.content,
    }),
    useRavelinToolbarPlugin({
      pluginName: 'toolbarextra',
      content: Children.toArray(props.toolbarExtra),
    }),
    useRavelinToolbarPlugin({ pluginName: 'template', content: props.templateItem }),
    useRavelinToolbarPlugin({
      pluginName: 'variable',
      content: props.activeVariableContext && (
        <InsertVariableButton onInsert={variables.insertEmptyVariable} />
      ),
    }),
    useRavelinToolbarPlugin({ pluginName: 'signature', content: props.signatureItem }),
  ];

  const latest = useLatest({
    props,
    t,
    language: i18n.language,
    hostItems,
    mentions,
    variables,
    quote,
  });

  useLayoutEffect(() => {
    if (!element.current) return;
    const { props: initial, t: translate, language, ...plugins } = latest.current;
    const created = createClassicSession({
      element: element.current,
      getProps: () => latest.current.props,
      quote: plugins.quote,
      label: initial.label ?? translate('editor.rooster.body'),
      keysHint: translate('editor.rooster.body.keys'),
      language,
      plugins: [
        plugins.mentions.plugin,
        plugins.variables.plugin,
        ...plugins.hostItems.map(({ plugin }) => plugin),
      ],
      toolbarKeys: plugins.hostItems.map(({ toolbarKey }) => toolbarKey),
    });
    handle.current = created.handle;
    setSession(created);
    initial.onEditorReady?.(created.instance);
    if (initial.autoFocus) created.handle.focus?.();
    return created.dispose;
  }, []);

  // Runs after the effect above, so the handle exists.
  useImperativeHandle(props.ref, () => handle.current as ComposeEditorHandle, []);

  useLayoutEffect(() => {
    // The element itself has no box.
    const container = element.current?.parentElement;
    if (!container || !session) return;
    const collect = () => session.editor.collectButtons();
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isCollected = false;
    const observer = new ResizeObserver(() => {
      clearTimeout(timer);
      // At first, at once: the toolbar would show groups beside their buttons, and then change.
      if (isCollected) timer = setTimeout(collect, collectDelayMs);
      else collect();
      isCollected = true;
    });
    observer.observe(container);
    return () => {
      clearTimeout(timer);
      observer.disconnect();
    };
  }, [session]);

  useLayoutEffect(() => session?.setDarkMode(isDarkMode), [session, isDarkMode]);

  const { mention } = mentions;
  const anchor = useMemo(
    () => session && mention && toPageAnchor(mention.marker, session.editor.getIframe()),
    [session, mention],
  );
  return (
    <>
      <Container className={props.className} style={props.style} data-dark={isDarkMode}>
        <div ref={element} style={{ display: 'contents' }} className="e_editor_main_wrap" />
        {assistant?.toolbar && <UnderToolbar>{assistant.toolbar}</UnderToolbar>}
        {quote.hasCollapsedQuote && (
          <UnderBody>
            <ShowQuoteButton onClick={() => session?.showQuote()} />
          </UnderBody>
        )}
      </Container>
      {hostItems.map(({ ctxHolder }) => ctxHolder)}
      {session &&
        createPortal(
          <BodyPlaceholder session={session} text={props.placeholder} fontSize={session.fontSize}>
            {assistant?.placeholder}
          </BodyPlaceholder>,
          session.editor.getBodyHolder(),
        )}
      {session && mention && anchor && (
        <MentionPanel
          key={mention.key}
          root={session.editor.getBody()}
          marker={anchor}
          query={mention.query}
          searchPeople={props.searchPeople}
          onSelect={mentions.onSelect}
          onClose={mentions.close}
        />
      )}
      {variables.panel}
    </>
  );
}
