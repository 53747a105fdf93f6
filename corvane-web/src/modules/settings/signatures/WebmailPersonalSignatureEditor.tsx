import { CorVaneButton, CorVaneCheckbox, useRunningFn } from 'corvane-component';
import type { CreationForm } from 'corvane-core-sdk';
import { useEffect, useMemo, useRef, useState } from 'react';
import { styled } from 'styled-components';
import {
  pickEdited,
  type UnsavedEdits,
  useCoreSDK,
  useFeatureSet,
  useFormBackup,
  useSaveLock,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useComposeImageProps } from '#web/modules/compose/index.ts';
import {
  createEditorClipboardClient,
  EditorSuspense,
  type ImageSrcTransformer,
  type RichEditorHandle,
  RoosterEditor,
  type SourceContentPreparation,
} from '#web/modules/editor/index.ts';
import { SettingsField, SettingsInline, SettingsInput } from '../frame/index.ts';
import {
  type ImageSources,
  prepareSignatureSourceContent,
  restoreSignatureImageSources,
} from './signatureImages.ts';

export interface SignatureSubmission {
  subject: string;
  htmlContent: string;
  defaultApplyToType: { isNewDefault: boolean; isResponseDefault: boolean };
}

const emptySignature: SignatureSubmission = {
  subject: '',
  htmlContent: '',
  defaultApplyToType: { isNewDefault: false, isResponseDefault: false },
};

const MaxNameLength = 100;

const toolbarConfig = [
  ...['fontName', '|', 'fontSize', '|', 'bold', 'italic', 'underline', 'textColor', '|'],
  ...['image', 'link', 'table', 'hr', 'alignLeft', 'clearFormat', '|', 'source'],
];

const EditorBox = styled.div`
  height: clamp(160px, 100vh - 300px, 280px);
  margin: 16px 0;
  overflow: clip;
  border: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  border-radius: ${({ theme }) => theme.radiusSecondary};
`;

/** Inlines the account's images in the source view, and gives them their URLs back for the save. */
function useSourceImages(transformer: ImageSrcTransformer | undefined) {
  const sdk = useCoreSDK();
  const { editorClipboard } = useFeatureSet();
  return useMemo(() => {
    const sources: ImageSources = new Map();
    const host = editorClipboard && createEditorClipboardClient(editorClipboard);
    const readUpload =
      host && transformer && ((src: string) => host.readImage(transformer.toDisplaySrc(src)));
    const preparation: SourceContentPreparation = {
      async prepare(html, signal) {
        const { attachmentResourceAccessor, accessTokenManager, serverAbility } = sdk;
        const access = { attachmentResourceAccessor, accessTokenManager, serverAbility };
        const { apiOrigin } = sdk.accountEndpoint;
        const prepared = await prepareSignatureSourceContent({
          ...access,
          html,
          apiOrigin,
          signal,
          readUpload,
        });
        if (prepared.isOk() && !signal.aborted) {
          for (const [dataUrl, src] of prepared.value.imageSources) sources.set(dataUrl, src);
        }
        return prepared.applyOnOk((result) => result.html);
      },
    };
    return { preparation, restore: (html: string) => restoreSignatureImageSources(html, sources) };
  }, [sdk, editorClipboard, transformer]);
}

export function WebmailPersonalSignatureEditor({
  stored = emptySignature,
  kept,
  backupId,
  edits,
  submitLabel,
  onOk,
  onCancel,
}: {
  stored?: SignatureSubmission;
  /** What a backup has of it: the edited fields, or all if it is an older one. */
  kept?: Partial<SignatureSubmission>;
  /** Names the form in the backups on this computer. */
  backupId: string;
  edits: UnsavedEdits;
  submitLabel: string;
  onOk: (submission: SignatureSubmission, creation: CreationForm) => Promise<unknown>;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const { extraFontFamilies } = useFeatureSet();
  const imageProps = useComposeImageProps();
  const sourceImages = useSourceImages(imageProps.imageSrcTransformer);
  const editor = useRef<RichEditorHandle>(null);
  const [isEditorReady, setIsEditorReady] = useState(false);
  const [initial] = useState({ ...stored, ...kept });
  const isBodyEdited = useRef(initial.htmlContent !== stored.htmlContent);
  const [subject, setSubject] = useState(initial.subject);
  const [defaults, setDefaults] = useState(initial.defaultApplyToType);

  const { mark: onEdit, startSaving } = edits;
  function editBody() {
    isBodyEdited.current = true;
    onEdit();
  }

  function readSubmission(
    readBody = (handle: RichEditorHandle) => handle.getContent(),
  ): SignatureSubmission {
    // The editor rewrites markup, so an untouched body is handed back as it came.
    const edited = isBodyEdited.current && editor.current ? readBody(editor.current) : undefined;
    const htmlContent = sourceImages.restore(edited ?? initial.htmlContent);
    return { subject, htmlContent, defaultApplyToType: defaults };
  }
  const creation = useFormBackup({
    id: backupId,
    edits,
    readContent: () =>
      pickEdited(
        readSubmission((handle) => handle.peekContent()),
        stored,
      ),
  });

  const [submitting, submit] = useRunningFn(async () => {
    await editor.current?.waitForPendingUploads();
    await onOk(readSubmission(), creation);
  });
  const fieldsRef = useSaveLock(submitting);
  // Closing the dialog waits for the save, and doesn't ask about what it saves.
  useEffect(() => (submitting ? startSaving() : undefined), [submitting, startSaving]);

  const renderDefault = (flag: keyof typeof defaults) => (
    <CorVaneCheckbox
      checked={defaults[flag]}
      disabled={submitting}
      style={{ marginInlineEnd: 8 }}
      onChange={({ target }) => {
        setDefaults({ ...defaults, [flag]: target.checked });
        onEdit();
      }}
    >
      {t(`setting.signature.${flag}.use`)}
    </CorVaneCheckbox>
  );

  return (
    <>
      <div ref={fieldsRef}>
        <SettingsField label={t('misctext.name')}>
          <SettingsInput
            autoFocus
            required
            maxLength={MaxNameLength}
            value={subject}
            onChange={({ target }) => {
              setSubject(target.value);
              onEdit();
            }}
          />
        </SettingsField>
        <EditorBox>
          <EditorSuspense
            editorRef={editor}
            onChange={editBody}
            onReady={() => setIsEditorReady(true)}
          >
            <RoosterEditor
              {...imageProps}
              ref={editor}
              label={t('setting.signature.content')}
              initialContent={initial.htmlContent}
              toolbarConfig={toolbarConfig}
              additionalFontFamilies={extraFontFamilies}
              sourceContentPreparation={sourceImages.preparation}
              style={{ height: '100%' }}
              onChange={editBody}
            />
          </EditorSuspense>
        </EditorBox>
      </div>
      <SettingsInline>
        {renderDefault('isNewDefault')}
        {renderDefault('isResponseDefault')}
        <SettingsInline style={{ marginInlineStart: 'auto' }}>
          <CorVaneButton disabled={submitting} onClick={onCancel}>
            {t('misctext.cancel')}
          </CorVaneButton>
          <CorVaneButton
            type="primary"
            disabled={!isEditorReady}
            loading={submitting}
            onClick={submit}
          >
            {submitLabel}
          </CorVaneButton>
        </SettingsInline>
      </SettingsInline>
    </>
  );
}
