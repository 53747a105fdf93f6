/*
 * Edits one prepared template: name, subject, recipients, body and the option to send separately.
 * The fields live in `form`, whereas the body stays in the rich editor and unfinished addresses in
 * a ref, so both the backup reader and submitting have to gather the parts. Each change goes
 * through `editTemplate`, which also records the field's name in `editedFields`, and then tells
 * the parent. Submitting checks name and recipients first, waits for the editor's uploads, and
 * only then reads the HTML.
 */
import { Input } from 'antd';
import { CorVaneCheckbox, useRunningFn } from 'corvane-component';
import { isValidRecipientAddress } from 'corvane-spec';
import { sanitizeForEditorDisplay } from 'editor-content/sanitize';
import { type Ref, useId, useImperativeHandle, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import { diffLists, useSaveLock, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { EditorSuspense, type RichEditorHandle, RoosterEditor } from '#web/modules/editor/index.ts';
import { ContactSelectFormInput } from '#web/modules/people/index.ts';
import { hasJustRefused } from '#web/utils/index.ts';
import { listNames } from '#web/utils/strings.ts';
import { hasSignificantContent } from '../apply/templateBody.ts';
import { Footer, PageBody, Secondary } from '../pageParts.tsx';
import {
  editTemplate,
  type KeptTemplate,
  type RecipientLists,
  type TemplateContent,
  type TemplateFields,
  toKeptTemplate,
} from './templateContent.ts';

/**
 * The same limit as in `templateContent.ts`, which cuts a mail's subject to it for the name.
 * Change both together.
 */
const maxNameLength = 100;
const labelKeys = {
  to: 'compose.label.to',
  cc: 'compose.label.cc',
  bcc: 'compose.label.bcc',
} as const;

/**
 * A row has room for two pairs of label and field, such as name and subject. A `Wide` field takes
 * the three columns after its label.
 */
const Fields = styled.div`
  display: grid;
  flex: none;
  grid-template-columns: max-content minmax(0, 1fr) max-content minmax(0, 1fr);
  align-items: center;
  gap: 8px 12px;
  max-height: 55%;
  padding: 16px 24px 12px;
  overflow-y: auto;
`;

const Wide = styled.div`
  grid-column: 2 / -1;
`;

const listAll = ({ to, cc, bcc }: RecipientLists) => [...to, ...cc, ...bcc];

export interface TemplateEditorProps {
  templateContent: TemplateContent;
  submitText: string;
  onSubmit: (edited: TemplateContent) => Promise<unknown>;
  /** Called at every edit. */
  onChange: () => void;
  /** Gets the function that reads the template as it is right now, for a backup. */
  contentReader: Ref<() => KeptTemplate>;
  onClose: () => void;
}

export function TemplateEditor({ templateContent, submitText, ...props }: TemplateEditorProps) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const id = useId();
  const editor = useRef<RichEditorHandle>(null);
  const [isEditorReady, setIsEditorReady] = useState(false);
  // Sanitized once, at mount. It also stands in for the body wherever the editor's handle isn't
  // there yet; `form.content` doesn't follow what is typed.
  const [initialContent] = useState(() => sanitizeForEditorDisplay(templateContent.content));
  const [form, setForm] = useState(templateContent);
  const { recipientList, files = [] } = form;
  /** The lists with an address that is being typed. */
  const typedRecipients = useRef<Partial<RecipientLists>>({});
  const isSeparated = form.extensions?.separatedSend === true;

  // There is no dependency list, so each render installs a reader that closes over the current
  // `form`. The body and the addresses being typed are read from refs when it is called.
  useImperativeHandle(props.contentReader, () => () => {
    const content = editor.current?.peekContent() ?? initialContent;
    const typed = typedRecipients.current;
    const isTyping = Object.keys(typed).length > 0;
    // A list that is being typed in replaces the one of that name, and `recipientList` then counts
    // as edited. Otherwise the empty object leaves `editedFields` as it is.
    const changes = isTyping ? { recipientList: { ...recipientList, ...typed } } : {};
    return toKeptTemplate({ ...editTemplate(form, changes), content });
  });

  function change(changes: Partial<TemplateFields>) {
    // Builds on the previous state, so that several changes before one render add up. The render
    // comes after `onChange`, so a parent that calls the reader right inside `onChange` still gets
    // the form from before.
    setForm((previous) => editTemplate(previous, changes));
    props.onChange();
  }

  /** The text itself is in the editor. */
  function noteBodyEdit() {
    // The first edit puts `content` into `editedFields` while keeping the old HTML in the form.
    // Later ones only notify the parent, which spares the form an update at every keystroke.
    if (form.editedFields?.includes('content')) props.onChange();
    else change({ content: form.content });
  }

  function setSeparated(separatedSend: boolean) {
    const { to, cc, bcc } = recipientList;
    // With A in `to`, B in `cc` and C in `bcc`, switching on leaves A, B, C in `bcc`, the one list
    // that is shown then. Switching off doesn't sort them back: all three stay in `bcc`.
    const gathered = { to: [], cc: [], bcc: [...to, ...cc, ...bcc] };
    change({
      extensions: { ...form.extensions, separatedSend },
      recipientList: separatedSend ? gathered : recipientList,
    });
  }

  const [isSubmitting, submit] = useRunningFn(async () => {
    const templateName = form.templateName.trim();
    if (!templateName) return void message.error(t('misctext.name.empty.err'));
    // A backup can bring back somebody whose address was still being typed.
    const stored = templateContent.storedRecipients ?? templateContent.recipientList;
    // Only people added since the stored template are checked, so an odd entry that it already had
    // doesn't block saving.
    const { added } = diffLists(listAll(stored), listAll(recipientList));
    const half = added.find(({ email }) => !isValidRecipientAddress(email));
    if (half) return void message.error(t('people.select.notAnAddress', { text: half.email }));
    // Must come before the HTML is read, or the body could lack the result of an upload that is
    // still running.
    await editor.current?.waitForPendingUploads();
    const html = editor.current?.getContent() ?? initialContent;
    // An empty editor still holds a paragraph, which would replace the body of a mail.
    await props.onSubmit({
      ...form,
      templateName,
      content: hasSignificantContent(html) ? html : '',
    });
  });

  const bodyRef = useSaveLock(isSubmitting);

  function renderRecipients(list: keyof RecipientLists, label = t(labelKeys[list])) {
    const input = (
      <ContactSelectFormInput
        aria-label={label}
        value={recipientList[list]}
        onChange={(people) => change({ recipientList: { ...recipientList, [list]: people } })}
        onTyping={(people) => {
          // Takes the list's earlier entry out first. If `people` is undefined, the key is gone
          // afterwards, and the reader no longer sees that list as being typed in.
          const { [list]: previous, ...others } = typedRecipients.current;
          const typed = people && { [list]: people };
          typedRecipients.current = { ...others, ...typed };
          // Also notifies when typing ends, as the backup would otherwise keep the unfinished
          // address.
          if (typed || previous) props.onChange();
        }}
      />
    );
    // `to` and the separated list fill a row of their own, while `cc` and `bcc` share one.
    return (
      <>
        <Secondary aria-hidden>{label}</Secondary>
        {isSeparated || list === 'to' ? <Wide>{input}</Wide> : input}
      </>
    );
  }

  return (
    <>
      <PageBody ref={bodyRef}>
        <Fields>
          <Secondary as="label" htmlFor={`${id}name`}>
            {t('misctext.name')}
          </Secondary>
          <Input
            id={`${id}name`}
            autoFocus
            required
            maxLength={maxNameLength}
            value={form.templateName}
            onChange={({ target }) => change({ templateName: target.value })}
          />
          <Secondary as="label" htmlFor={`${id}subject`}>
            {t('compose.label.subject')}
          </Secondary>
          <Input
            id={`${id}subject`}
            value={form.subject}
            onChange={({ target }) => change({ subject: target.value })}
          />
          {isSeparated ? (
            renderRecipients('bcc', t('compose.label.separated'))
          ) : (
            <>
              {renderRecipients('to')}
              {renderRecipients('cc')}
              {renderRecipients('bcc')}
            </>
          )}
          {files.length > 0 && (
            <>
              <Secondary>{t('template.attachments')}</Secondary>
              <Wide>{listNames(files)}</Wide>
            </>
          )}
        </Fields>
        <PageBody style={{ paddingInline: 8 }}>
          <EditorSuspense
            editorRef={editor}
            onChange={noteBodyEdit}
            onReady={() => setIsEditorReady(true)}
          >
            <RoosterEditor
              ref={editor}
              label={t('template.body')}
              initialContent={initialContent}
              style={{ height: '100%' }}
              showError={(text) => void message.error(text)}
              onChange={noteBodyEdit}
            />
          </EditorSuspense>
        </PageBody>
      </PageBody>
      <Footer>
        <CorVaneCheckbox
          style={{ marginRight: 'auto' }}
          checked={isSeparated}
          onChange={({ target }) => setSeparated(target.checked)}
        >
          {t('compose.option.separatedSend')}
        </CorVaneCheckbox>
        <CorVaneButton onClick={props.onClose}>{t('misctext.cancel')}</CorVaneButton>
        <CorVaneButton
          type="primary"
          disabled={!isEditorReady}
          loading={isSubmitting}
          onClick={() => hasJustRefused() || submit()}
        >
          {submitText}
        </CorVaneButton>
      </Footer>
    </>
  );
}
