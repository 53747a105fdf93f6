/*
 * Wraps the general editor for composing mail and keeps a folded quote outside it without losing
 * it from the body. The initial content goes through the quote holder before the first render, and
 * each later read or write through the handle goes through it again. Once the editor is ready, its
 * instance is kept in state, which lets the mentions, the variables and the document cards attach
 * to it. Showing the quote moves it from the holder into the editor.
 */
import { bodySpecialClassNames, editedCopyClassName } from 'corvane-core-sdk';
import { bigAttachmentBlockClass } from 'corvane-utils/dom';
import { Children, useImperativeHandle, useRef, useState } from 'react';
import { useLatest } from '#web/hooks/useLatest.ts';
import { MentionPanel } from '../mentions/MentionPanel.tsx';
import { useMentionPlugin } from '../mentions/useMentionPlugin.ts';
import { ShowQuoteButton } from '../quote/ShowQuoteButton.tsx';
import { useCollapseQuote } from '../quote/useCollapseQuote.ts';
import { RoosterEditor } from '../RoosterEditor.tsx';
import { AssistantButton } from '../toolbar/AssistantButton.tsx';
import type { ComposeEditorHandle, EditorInstance, RichEditorHandle } from '../types.ts';
import { InsertVariableButton } from '../variables/InsertVariableButton.tsx';
import { useVariablePlugins } from '../variables/useVariablePlugins.tsx';
import { buildComposeToolbarConfig } from './composeToolbarConfig.ts';
import type { MailEditorProps } from './mailEditorProps.ts';
import { usePallDocPlugin } from './usePallDocPlugin.ts';

/**
 * Passed to the editor before the caller's props, so a caller that sets its own preserved classes
 * replaces this list.
 */
const composeBlockClassNames = [
  ...Object.values(bodySpecialClassNames),
  editedCopyClassName,
  bigAttachmentBlockClass,
];

/** The compose window's editor: adds mentions, the folded quote, variables and document cards. */
export function MailEditor({
  ref,
  collapseQuote,
  searchPeople,
  onMentionSelect,
  openLinkExternal,
  signatureItem,
  templateItem,
  toolbarExtra = [],
  activeVariableContext,
  enableAi,
  ...props
}: MailEditorProps) {
  // The plain handle, which knows nothing of the folded quote. Callers get the wrapped one through
  // ref instead.
  const inner = useRef<RichEditorHandle>(null);
  // Undefined until onEditorReady, so the hooks below must cope with having no editor at first.
  const [instance, setInstance] = useState<EditorInstance>();
  const quote = useCollapseQuote({
    disabled: !collapseQuote,
    initialContent: props.initialContent,
  });
  const mentions = useMentionPlugin(instance, onMentionSelect);
  const variables = useVariablePlugins(instance, activeVariableContext);
  usePallDocPlugin({ editorDiv: instance?.root, openLinkExternal });

  // The handle is created once, at mount, and reads the assistant through this, so it still asks
  // the current one after enableAi has changed.
  const assistant = useLatest(enableAi);

  // Copies the methods of the given handle and replaces those that concern the quote or the
  // assistant. Attachment is asked at each read, since it changes over time; at disposal it is
  // fixed to true, so the last read still gets the body with its quote.
  const withQuote = (handle: RichEditorHandle, isAttached: () => boolean): ComposeEditorHandle => ({
    ...handle,
    // An empty body still gets its quote; only a missing editor has no body at all.
    getContent: () =>
      isAttached()
        ? quote.processAfterGet(handle.getContent(), handle.isSourceText() ? 'source' : 'export')
        : undefined,
    // The second argument tells the quote holder which form of the body the quote has to join. In
    // source mode that is the same for both readers; otherwise this one differs from getContent.
    peekContent: () =>
      isAttached()
        ? quote.processAfterGet(handle.peekContent(), handle.isSourceText() ? 'source' : 'page')
        : undefined,
    // The holder sees the HTML first, as the editor gets what it returns. It commits only after
    // the editor has taken the content.
    setContent(html, change) {
      handle.setContent(quote.processBeforeSet(html, change));
      quote.commit();
    },
    hasInsertedAiGeneratedContent: () =>
      assistant.current?.hasInsertedAiGeneratedContent() ?? false,
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it uses only refs and the quote holder
  useImperativeHandle(
    ref,
    () => withQuote(inner.current as RichEditorHandle, () => inner.current !== null),
    [],
  );

  // The holder may have nothing to give back. The focus moves into the editor in either case, as
  // the clicked button can disappear.
  function showQuote() {
    const html = quote.restoreQuote();
    if (html) instance?.appendHtml(html);
    instance?.editor.focus();
  }

  return (
    <>
      <RoosterEditor
        preservedBlockClassNames={composeBlockClassNames}
        {...props}
        ref={inner}
        initialContent={quote.processedInitialContent}
        plugins={[quote.plugin, mentions.plugin, variables.plugin, ...(props.plugins ?? [])]}
        toolbarConfig={buildComposeToolbarConfig({
          aiMode: enableAi?.mode,
          hasExtra: toolbarExtra.length > 0,
          hasTemplates: Boolean(templateItem),
          hasVariables: activeVariableContext !== undefined,
        })}
        toolbarItems={{
          'ai-tools-toggle': enableAi?.content,
          'ai-button': enableAi && <AssistantButton {...enableAi} />,
          'toolbar-extra': Children.toArray(toolbarExtra),
          'insert-variable': <InsertVariableButton onInsert={variables.insertEmptyVariable} />,
          template: templateItem,
          signature: signatureItem,
        }}
        placeholderExtra={enableAi?.placeholder}
        renderUnderToolbar={enableAi?.toolbar ?? props.renderUnderToolbar}
        renderUnderBody={({ isSourceMode }) =>
          quote.hasCollapsedQuote && (
            // In source mode the quote could not be inserted, and would be lost.
            <ShowQuoteButton disabled={isSourceMode} onClick={showQuote} />
          )
        }
        onEditorReady={(ready) => {
          setInstance(ready);
          // Functions rather than values: each looks up the handle when it is called, not when the
          // quote is connected.
          const readers = [() => inner.current?.getContent(), () => inner.current?.peekContent()];
          quote.connect({ root: ready.root, readers });
          props.onEditorReady?.(ready);
        }}
        onEditorDispose={(handle) => props.onEditorDispose?.(withQuote(handle, () => true))}
      />
      {instance && mentions.mention && (
        <MentionPanel
          key={mentions.mention.key}
          root={instance.root}
          marker={mentions.mention.marker}
          query={mentions.mention.query}
          searchPeople={searchPeople}
          onSelect={mentions.onSelect}
          onClose={mentions.close}
        />
      )}
      {variables.panel}
    </>
  );
}
