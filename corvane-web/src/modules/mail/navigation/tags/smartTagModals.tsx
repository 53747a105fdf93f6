/*
 * Wraps the smart tag editor in two dialogs, one that creates a tag and one that updates an
 * existing one. Both first make sure that smart tags are switched on, then save. A failed step
 * returns undefined, which keeps the editor open; success returns a function that the editor calls
 * to finish.
 */
import type { ITagNavItem } from 'corvane-core-sdk';
import { useCoreSDK, useReportOutcome, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SmartTagEditorModalComponent } from './SmartTagEditor.tsx';
import { useInitAiTag, useTagCreation } from './useTagCreation.ts';

export type CreateSmartTagOptions = { name: string; color: string };
/**
 * Checking isCancel narrows the type, so tagId can be read only after a successful creation.
 */
export type CreateSmartTagResult = { isCancel: true } | { isCancel: false; tagId: string };

export function CreateSmartTagModal({
  name,
  color,
  onFinish,
}: CreateSmartTagOptions & { onFinish: (result: CreateSmartTagResult) => void }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { initAiTag } = useInitAiTag();
  const { createTag } = useTagCreation();
  return (
    <SmartTagEditorModalComponent
      title={t('mail.tag.smart.create')}
      okText={t('mail.nav.create')}
      initial={{ name, color, aiDescription: '' }}
      // What was typed for another tag belongs to that one.
      formId={`smartTag:new:${name}`}
      onCancel={() => onFinish({ isCancel: true })}
      onSubmit={async (fields, mailIds) => {
        // Comes before the creation, so no tag is created if smart tags can't be switched on.
        if (!(await initAiTag())) return undefined;
        // The sample ids travel as one string: "a" and "b" become "a,b".
        const tagId = await createTag({ ...fields, ai: true, sampleEmails: mailIds.join(',') });
        if (tagId === undefined) return undefined;
        void message.success(t('mail.tag.create.success'));
        // Returned rather than called here, because the editor has to clear its unsaved edits
        // before the dialog finishes.
        return () => onFinish({ isCancel: false, tagId });
      }}
    />
  );
}

/**
 * The backup is keyed by the tag's id, so a renamed tag keeps its own and two tags don't share
 * one.
 */
export function EditSmartTagModal({ tag, onFinish }: { tag: ITagNavItem; onFinish: () => void }) {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const report = useReportOutcome();
  const { initAiTag } = useInitAiTag();
  return (
    <SmartTagEditorModalComponent
      title={t('mail.tag.smart.edit')}
      okText={t('misctext.save')}
      initial={{ name: tag.name, color: tag.color, aiDescription: tag.aiDescription ?? '' }}
      formId={`smartTag:${tag.id}`}
      onCancel={() => onFinish()}
      onSubmit={async (fields) => {
        if (!(await initAiTag())) return undefined;
        const result = await mailSDK.updateTag({ ...fields, tagId: tag.id, ai: true });
        const { isSuccess } = report(result, { failureKey: 'misctext.operate.fail' });
        return isSuccess ? onFinish : undefined;
      }}
    />
  );
}
