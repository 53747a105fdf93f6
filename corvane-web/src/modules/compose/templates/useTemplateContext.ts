import type { SavedDraft } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import type { BodyLink } from '../body/createBodyLink.ts';
import type { Composer } from '../tabs/composeWindows.ts';

/** Yields the mail's content for the template editor. Only the template dialog calls it. */
type PrepareTemplateContent = () => Promise<unknown>;

export type TemplateDialogContent =
  | { contentType: 'viewAll'; templateType: 'personal' }
  | {
      contentType: 'editPersonal' | 'editPublic';
      editorSource: 'new';
      prepareTemplateContentForEditing: PrepareTemplateContent;
    };

/** What the templates feature supplies to one compose page. */
export interface TemplateContext {
  recentUsedTemplates: readonly { id: string; name: string }[];
  enableCreatePublicTemplate: boolean;
  disableSaveAsPublicTemplate: boolean;
  applyTemplate: (templateId: string) => void;
  showTemplate: (request: {
    onUseTemplate: (templateId: string) => void;
    initialContentInfo: TemplateDialogContent;
  }) => void;
  createPrepareTemplateContentForEditingByMailId: (source: {
    apiOrigin: string;
    getMailId: () => Promise<EitherResult<SavedDraft>>;
    isSeparatedSend: boolean;
    onProcessMailContent?: (html: string) => string;
  }) => PrepareTemplateContent;
  /** Deletes the mail copies that applying templates has created. */
  drainTemplateCopyMails: () => void;
}

/** This version has no template list, so compose pages show no template button. */
export function useTemplateContext(_page: {
  composer: Composer;
  body: BodyLink;
}): TemplateContext | undefined {
  return undefined;
}
