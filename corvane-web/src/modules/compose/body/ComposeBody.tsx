import { type MailBodyContentType, SendMailType } from 'corvane-core-sdk';
import { memo, Suspense, useLayoutEffect, useMemo, useState } from 'react';
import { styled } from 'styled-components';
import { useFeatureSet, useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import {
  type ComposeEditorHandle,
  MailEditor,
  type VariableContext,
} from '#web/modules/editor/index.ts';
import { getPageMemory } from '../composer/pageMemory.ts';
import { useComposeImageProps } from '../images/useComposeImageProps.ts';
import { SignatureDropdown } from '../signatures/SignatureDropdown.tsx';
import type { Composer } from '../tabs/composeWindows.ts';
import { TemplateEntrance } from '../templates/TemplateEntrance.tsx';
import type { TemplateContext } from '../templates/useTemplateContext.ts';
import type { BodyLink } from './createBodyLink.ts';
import { PlainTextEditor } from './PlainTextEditor.tsx';
import { useComposeEditor } from './useComposeEditor.ts';
import { useMentions } from './useMentions.ts';

/** From this length on, a quote would make the editor slow to open and to save. */
const longBodyLength = 200_000;

/** Its basis is the toolbar and the editor's least height: the fields give way first. */
const Area = styled.div`
  flex: 1 0 204px;
  min-height: 0;
  overflow-y: auto;
`;

interface ComposeBodyProps {
  composer: Composer;
  body: BodyLink;
  setEditorRef: (handle: ComposeEditorHandle | null) => void;
  contentType: MailBodyContentType;
  templates: TemplateContext | undefined;
  autoFocus: boolean;
  variableContext?: VariableContext;
}

/** The rich or the plain-text editor. Memoized, so that other fields' edits don't render it. */
export const ComposeBody = memo(function ComposeBody(props: ComposeBodyProps) {
  const { composer, body, setEditorRef, contentType, autoFocus } = props;
  const [start] = useState({ contentType, caretOffset: getPageMemory(composer).caretOffset });
  const initialCaretOffset = contentType === start.contentType ? start.caretOffset : undefined;
  const { onPaste, ...editor } = useComposeEditor(props);

  // A parent's layout cleanup runs first, so the editor can still be read.
  useLayoutEffect(
    () => () => {
      if (body.isDirty.getValue()) body.syncEditorContent();
    },
    [body],
  );

  if (contentType === 'text') {
    return (
      <Area onPasteCapture={onPaste}>
        <PlainTextEditor
          ref={setEditorRef}
          defaultValue={composer.value.mailData.body.content}
          autoFocus={autoFocus}
          initialCaretOffset={initialCaretOffset}
          onChange={body.markEdited}
          onBlur={body.syncIfEdited}
        />
      </Area>
    );
  }
  return (
    <Area onPasteCapture={onPaste}>
      <Suspense>
        <RichBody {...props} {...editor} initialCaretOffset={initialCaretOffset} />
      </Suspense>
    </Area>
  );
});

function RichBody({
  composer,
  body,
  setEditorRef,
  templates,
  autoFocus,
  variableContext,
  placeholder,
  onShow,
  initialCaretOffset,
}: ComposeBodyProps &
  Omit<ReturnType<typeof useComposeEditor>, 'onPaste'> & { initialCaretOffset?: number }) {
  const { openLinkExternal } = useUserAgent();
  const { extraFontFamilies } = useFeatureSet();
  const font = useUserSetting('editorFont');
  const defaultFontStyle = useMemo(
    () => font && { family: font.family ?? '', size: font.size ?? '', color: font.color ?? '' },
    [font],
  );
  const [initialContent] = useState(composer.value.mailData.body.content);
  const isReply = composer.getSendMailOption()?.type === SendMailType.ReplyMail;

  return (
    <MailEditor
      {...useComposeImageProps()}
      {...useMentions(composer)}
      ref={setEditorRef}
      style={{ height: '100%' }}
      initialContent={initialContent}
      collapseQuote={isReply || initialContent.length > longBodyLength}
      autoFocus={autoFocus}
      initialCaretOffset={initialCaretOffset}
      activeVariableContext={variableContext}
      placeholder={placeholder}
      defaultFontStyle={defaultFontStyle}
      additionalFontFamilies={extraFontFamilies}
      openLinkExternal={openLinkExternal}
      onChange={body.markEdited}
      signatureItem={<SignatureDropdown defaultFontStyle={font} onInsertHtml={body.insertHtml} />}
      templateItem={
        templates &&
        onShow && (
          <TemplateEntrance
            onShow={onShow}
            recentUsedTemplates={templates.recentUsedTemplates}
            onInsertTemplate={templates.applyTemplate}
            enableCreatePublicTemplate={templates.enableCreatePublicTemplate}
            disableSaveAsPublicTemplate={templates.disableSaveAsPublicTemplate}
          />
        )
      }
    />
  );
}
