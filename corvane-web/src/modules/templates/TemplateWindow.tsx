import type { TemplateScope, TemplateType } from 'corvane-core-sdk';
import { ok } from 'corvane-err-utils';
import { useRef, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneFreeFormModal } from '#web/components/index.ts';
import {
  useCoreSDK,
  useFormBackup,
  useShowError,
  useUnsavedEdits,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useLatest } from '#web/hooks/useLatest.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { OverallTemplateView } from './browse/OverallTemplateView.tsx';
import { OverallTemplateEditor } from './edit/OverallTemplateEditor.tsx';
import {
  createPrepareTemplateContentForEditingByEmptyContent,
  createPrepareTemplateContentForEditingByTemplateId,
  type KeptTemplate,
  type PrepareTemplateContent,
  restoreTemplate,
  type TemplateContent,
  toKeptTemplate,
} from './edit/templateContent.ts';
import { useSaveTemplate } from './edit/useSaveTemplate.ts';
import { useTemplateBackups } from './edit/useTemplateBackups.ts';
import type { ScopeChoice } from './permission/scopes.ts';
import { TemplatePermission } from './permission/TemplatePermission.tsx';

const Pages = styled.div`
  display: flex;
  flex-direction: column;
  height: min(680px, 100vh - 64px);
`;

export type TemplateDialogContent =
  | { contentType: 'viewAll'; templateType: TemplateType }
  | {
      contentType: 'editPersonal' | 'editPublic';
      editorSource: 'new';
      prepareTemplateContentForEditing: PrepareTemplateContent;
    };

export interface TemplateWindowProps {
  initialContentInfo: TemplateDialogContent;
  onUseTemplate: (templateId: string) => unknown;
  onFinish: () => void;
}

type EditorPage = {
  name: 'editor';
  type: TemplateType;
  isNew: boolean;
  prepare: PrepareTemplateContent;
};
type Page =
  | { name: 'view' }
  | EditorPage
  | { name: 'newScope'; edited: TemplateContent }
  | { name: 'scope'; templateId: string; scope: TemplateScope };

/** Browses, edits and shares templates. One that opens on the editor closes after the save. */
export function TemplateWindow({
  initialContentInfo,
  onUseTemplate,
  onFinish,
}: TemplateWindowProps) {
  const { t } = useTranslation();
  const { templateSDK, accountEndpoint } = useCoreSDK();
  const service = { templateSDK, apiOrigin: accountEndpoint.apiOrigin };
  const { message } = useUserAgent();
  const showError = useShowError();
  const { saveTemplate, lastSent } = useSaveTemplate();
  const hasView = initialContentInfo.contentType === 'viewAll';
  const edits = useUnsavedEdits();
  const backups = useTemplateBackups();
  /** Set once the editor knows what has been kept. */
  const [backupId, setBackupId] = useState<string>();
  const [page, setPage] = useState(getFirstPage);
  const [active, setActive] = useState<{ type?: TemplateType; id?: string }>({
    type: hasView ? initialContentInfo.templateType : undefined,
  });
  /** Survives going back to the editor. */
  const [newScope, setNewScope] = useState<ScopeChoice>();
  // A save can end after the user has gone on to another page.
  const latestPage = useLatest(page);
  const contentReader = useRef<() => KeptTemplate>(null);
  const creation = useFormBackup({
    id: backupId,
    edits,
    readContent() {
      const kept =
        page.name === 'newScope' ? toKeptTemplate(page.edited) : contentReader.current?.();
      return kept && { ...kept, sent: lastSent.current };
    },
  });

  function showView() {
    edits.clear();
    setNewScope(undefined);
    setBackupId(undefined);
    setPage({ name: 'view' });
  }

  const close = () => edits.confirmLeave(onFinish);
  const backToView = () => edits.confirmLeave(showView);

  /** An editor that goes on with what was typed before the window ended without warning. */
  function createEditorPage({
    findBackup,
    ...editor
  }: Omit<EditorPage, 'name'> & {
    findBackup: (prepared: TemplateContent) => ReturnType<typeof backups.findOfNew>;
  }): EditorPage {
    async function prepare(type: TemplateType) {
      const prepared = await editor.prepare(type);
      if (prepared.isErr()) return prepared;
      const { id, kept } = await findBackup(prepared.value);
      const content = kept ? await restoreTemplate(service, prepared.value, kept) : prepared.value;
      if (latestPage.current === editorPage) {
        setBackupId(id);
        lastSent.current = kept?.sent;
        if (kept) edits.mark();
      }
      return ok(content);
    }
    const editorPage: EditorPage = { name: 'editor', ...editor, prepare };
    return editorPage;
  }

  function getFirstPage(): Page {
    if (initialContentInfo.contentType === 'viewAll') return { name: 'view' };
    const { contentType, prepareTemplateContentForEditing: prepare } = initialContentInfo;
    const type = contentType === 'editPublic' ? 'public' : 'personal';
    const findBackup = ({ mailIds = [] }: TemplateContent) => backups.findOfMail(mailIds);
    return createEditorPage({ type, isNew: true, prepare, findBackup });
  }

  function editStored(templateId: string, type: TemplateType, asCopy: boolean) {
    const source = { ...service, templateId, asCopy };
    const prepare = createPrepareTemplateContentForEditingByTemplateId(source);
    const findBackup = () => backups.findOfStored(templateId, asCopy);
    setPage(createEditorPage({ type, isNew: asCopy, prepare, findBackup }));
  }

  async function save(type: TemplateType, edited: TemplateContent) {
    // One that is saved as it was filled in needs a backup until then, too.
    edits.mark();
    const endSaving = edits.startSaving();
    const saved = await saveTemplate(edited, creation.backUp);
    const isShown = latestPage.current === page;
    if (saved.isOk() && isShown) edits.clear();
    endSaving();
    if (saved.isErr()) return showError(saved.value, 'misctext.save.failed');
    void message.success(t('template.saved'));
    if (!isShown) return;
    if (!hasView) return onFinish();
    setActive({ type, id: saved.value });
    showView();
  }

  async function saveScope(id: string, scope: TemplateScope) {
    const saved = await templateSDK.updateTemplatePermission({ id, scope });
    if (saved.isErr()) return showError(saved.value, 'misctext.save.failed');
    void message.success(t('misctext.set.success'));
    if (latestPage.current === page) showView();
  }

  function renderEditor({ type, isNew, prepare }: EditorPage) {
    const needsScope = isNew && type === 'public';
    return (
      <OverallTemplateEditor
        title={t(isNew ? `template.new.${type}` : 'template.edit')}
        templateType={type}
        prepareTemplateContentForEditing={prepare}
        submitText={t(needsScope ? 'misctext.next.step' : 'misctext.save')}
        onChange={edits.mark}
        contentReader={contentReader}
        onSubmit={async (edited) =>
          needsScope ? setPage({ name: 'newScope', edited }) : save(type, edited)
        }
        onBack={hasView ? backToView : undefined}
        onClose={close}
      />
    );
  }

  function renderPage() {
    switch (page.name) {
      case 'editor':
        return renderEditor(page);
      case 'newScope': {
        const { edited } = page;
        const prepare = async () => ok(edited);
        return (
          <TemplatePermission
            choice={newScope}
            onChoiceChange={setNewScope}
            onSave={(scope) => save('public', { ...edited, scope })}
            onBack={() => setPage({ name: 'editor', type: 'public', isNew: true, prepare })}
            onClose={close}
          />
        );
      }
      case 'scope':
        return (
          <TemplatePermission
            scope={page.scope}
            onChoiceChange={edits.mark}
            onSave={(scope) => saveScope(page.templateId, scope)}
            onBack={backToView}
            onClose={close}
          />
        );
      default:
        return (
          <OverallTemplateView
            defaultActiveTabKey={active.type}
            defaultActiveTemplateId={active.id}
            onActiveTemplateChange={(type, id) => setActive({ type, id })}
            onUseTemplate={(id) => {
              onFinish();
              onUseTemplate(id);
            }}
            onNewTemplate={(type) => {
              const prepare = createPrepareTemplateContentForEditingByEmptyContent(templateSDK);
              const findBackup = () => backups.findOfNew(type);
              setPage(createEditorPage({ type, isNew: true, prepare, findBackup }));
            }}
            onEdit={(id, type) => editStored(id, type, false)}
            onCopyToPublicTemplate={(id) => editStored(id, 'public', true)}
            onChangePermission={(templateId, scope) =>
              setPage({ name: 'scope', templateId, scope })
            }
            onClose={close}
          />
        );
    }
  }

  return (
    <CorVaneFreeFormModal open width={960} title={t('template.insert')} onCancel={close}>
      <Pages>{renderPage()}</Pages>
    </CorVaneFreeFormModal>
  );
}
