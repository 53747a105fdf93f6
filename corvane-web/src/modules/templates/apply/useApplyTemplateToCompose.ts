/*
 * Writes a template into the fields of a compose window, after asking the user if both sides have
 * content for the same field. `wouldOverwrite` decides whether to ask, and
 * `applyTemplateToMailFields` then does the writing through the setters in `ComposeFields`.
 * Nothing is written before the answer, so a refusal leaves the mail as it was.
 */
import type { Person } from 'corvane-spec';
import {
  type CommandResult,
  failed,
  succeeded,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type EditorFont,
  hasContentToLose,
  mergeTemplateWithSignatureAndQuote,
} from './templateBody.ts';

type Recipients = Record<'to' | 'cc' | 'bcc', readonly Person[]>;

export type TemplateFields = Partial<
  Recipients & { subject: string; body: string; isSeparatedSend: boolean }
>;

/** A compose window's fields, and the template to write into them. */
export interface ComposeFields extends Recipients {
  subject: string;
  templateDetail?: TemplateFields;
  getEditorContent: () => string;
  setTo: (recipients: Person[]) => void;
  setCc: (recipients: Person[]) => void;
  setBcc: (recipients: Person[]) => void;
  setSubject: (subject: string) => void;
  setSeparatedSend: (isSeparated: boolean) => void;
  setEditorContent: (html: string) => void;
}

/** Sets only the fields for which the template has content. */
export function applyTemplateToMailFields(fields: ComposeFields & { editorFontStyle: EditorFont }) {
  const { to, cc, bcc, subject, body, isSeparatedSend } = fields.templateDetail ?? {};
  // The template's recipients replace the present ones and aren't added to them. The spread makes
  // a mutable copy of the readonly list for the setter.
  if (to?.length) fields.setTo([...to]);
  if (cc?.length) fields.setCc([...cc]);
  if (bcc?.length) fields.setBcc([...bcc]);
  if (subject) fields.setSubject(subject);
  // A template can switch this on, but one without it leaves the user's choice alone.
  if (isSeparatedSend) fields.setSeparatedSend(true);
  if (!body) return;
  fields.setEditorContent(
    mergeTemplateWithSignatureAndQuote({
      existingEditorContent: fields.getEditorContent(),
      templateContent: body,
      editorFontStyle: fields.editorFontStyle,
    }),
  );
}

/**
 * Asks whether both sides are filled, not whether they differ: the same subject in both still
 * gives true, while a subject of mere spaces counts as empty. The editor is read last, and only if
 * the template has a body.
 */
export function wouldOverwrite({ templateDetail: template = {}, ...own }: ComposeFields): boolean {
  return Boolean(
    (['to', 'cc', 'bcc'] as const).some((list) => own[list].length && template[list]?.length) ||
      (own.subject.trim() && template.subject) ||
      (template.body && hasContentToLose(own.getEditorContent())),
  );
}

/** `applyTemplateToCompose` asks first if the user would lose something. */
export function useApplyTemplateToCompose() {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  const editorFontStyle = useUserSetting('editorFont');

  async function applyTemplateToCompose(fields: ComposeFields): Promise<CommandResult> {
    if (wouldOverwrite(fields)) {
      const { isConfirmed } = await confirm({
        title: t('template.sure.to.insert.template'),
        content: t('template.overwrite.current.mail.content.after.insert'),
        okText: t('template.apply'),
        cancelText: t('misctext.cancel'),
        isDestructive: true,
      });
      if (!isConfirmed) return failed;
    }
    // The editor's content is read in this call, so the merge sees it as it is after the dialog.
    applyTemplateToMailFields({ ...fields, editorFontStyle });
    return succeeded;
  }
  return { applyTemplateToCompose };
}
