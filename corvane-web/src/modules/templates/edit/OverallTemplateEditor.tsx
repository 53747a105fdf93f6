/*
 * Prepares a template's content and then mounts the editor with it. Until there is a result a
 * spinner stands under the header, and an error result shows its code and a way to reload. The
 * editor has to wait for the content, because it copies it into its own state at mount.
 */
import type { TemplateType } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { ErrorResult, SpinLoading } from '#web/components/index.ts';
import { useAsyncResult } from '#web/hooks/index.ts';
import { Header, type HeaderProps, PageBody } from '../pageParts.tsx';
import { TemplateEditor, type TemplateEditorProps } from './TemplateEditor.tsx';
import type { PrepareTemplateContent } from './templateContent.ts';

interface OverallTemplateEditorProps
  extends HeaderProps,
    Omit<TemplateEditorProps, 'templateContent'> {
  templateType: TemplateType;
  prepareTemplateContentForEditing: PrepareTemplateContent;
}

export function OverallTemplateEditor(props: OverallTemplateEditorProps) {
  const { templateType, prepareTemplateContentForEditing: prepare, onBack, onClose } = props;
  // Preparing creates a draft on the service, so callers should pass a function that stays the
  // same between renders.
  const { result, reload } = useAsyncResult(
    useCallback(() => prepare(templateType), [prepare, templateType]),
  );
  return (
    <>
      <Header {...props} />
      {result?.isOk() ? (
        <TemplateEditor {...props} templateContent={result.value} onClose={onBack ?? onClose} />
      ) : (
        <PageBody>
          {result?.isErr() ? (
            <ErrorResult errorCode={result.value.code} reload={reload} />
          ) : (
            <SpinLoading />
          )}
        </PageBody>
      )}
    </>
  );
}
