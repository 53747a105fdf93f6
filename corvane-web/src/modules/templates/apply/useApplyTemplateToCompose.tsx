/*
 * Writes a template into the fields of a compose window, and first shows the user what would be
 * replaced. `describeLosses` compares the two sides and returns one line for each field at risk;
 * an empty result means that no question is needed. After the user's consent, or without a
 * question, `applyTemplateToMailFields` sets the fields through the setters in `ComposeFields`.
 */
import { type Person, sortedEmailKeys } from 'corvane-spec';
import type { ParseKeys, TFunction } from 'i18next';
import {
  type CommandResult,
  failed,
  succeeded,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listFirst, quoteName } from '#web/utils/strings.ts';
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
  // The template's recipients replace the present ones and aren't added to them. An empty list in
  // the template leaves the field alone.
  if (to?.length) fields.setTo([...to]);
  if (cc?.length) fields.setCc([...cc]);
  if (bcc?.length) fields.setBcc([...bcc]);
  if (subject) fields.setSubject(subject);
  // Is never set to false here, so a template without it leaves the user's choice as it is.
  if (isSeparatedSend) fields.setSeparatedSend(true);
  if (!body) return;
  // The present content is read at this point, not when the dialog opened, so the signature and
  // quote that the merge keeps are the current ones.
  fields.setEditorContent(
    mergeTemplateWithSignatureAndQuote({
      existingEditorContent: fields.getEditorContent(),
      templateContent: body,
      editorFontStyle: fields.editorFontStyle,
    }),
  );
}

/** By their names, or by their addresses where the names are the same. */
function listPeople(before: readonly Person[], after: readonly Person[]): string[] {
  // Gives two texts, the one for `before` and the one for `after`, both made with the same
  // `describe`.
  const list = (describe: (person: Person) => string) =>
    [before, after].map((people) => listFirst(people.map(describe)));
  const names = list(({ name, email }) => name || email);
  // If one "Sales" replaces another "Sales" at a different address, both texts would read the same
  // and the line would tell the user nothing, so the addresses are shown. What is compared are the
  // texts from `listFirst`, not the lists.
  return names[0] === names[1] ? list(({ email }) => email) : names;
}

/**
 * Goes by `sortedEmailKeys`, so the same people in another order are no loss.
 */
const isSameList = (one: readonly Person[], other: readonly Person[]) =>
  sortedEmailKeys(one).join() === sortedEmailKeys(other).join();

/** Says what the template would replace, one line for each field. */
export function describeLosses(
  { templateDetail: template = {}, ...own }: ComposeFields,
  t: TFunction,
): string[] {
  const losses: string[] = [];
  // Joins the label and the sentence about the change into one line, such as the subject's label
  // followed by the old and the new subject.
  const add = (label: ParseKeys, [before, after]: readonly string[]) =>
    losses.push(t(label) + t('template.overwrite.field', { before, after }));

  for (const list of ['to', 'cc', 'bcc'] as const) {
    const [before, after = []] = [own[list], template[list]];
    // A loss needs content on both sides: filling an empty field takes nothing away, and an empty
    // template field isn't written at all.
    if (before.length > 0 && after.length > 0 && !isSameList(before, after)) {
      add(`label.colon.${list}`, listPeople(before, after));
    }
  }
  // Trimmed, so that a subject of mere spaces isn't reported as a loss.
  const subject = own.subject.trim();
  if (subject && template.subject && subject !== template.subject) {
    add('label.colon.subject', [quoteName(subject), quoteName(template.subject)]);
  }
  // The body gets a general sentence in place of its old and new text.
  if (template.body && hasContentToLose(own.getEditorContent())) {
    losses.push(t('template.overwrite.current.mail.content.after.insert'));
  }
  return losses;
}

/** `applyTemplateToCompose` asks first if the user would lose something. */
export function useApplyTemplateToCompose() {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  const editorFontStyle = useUserSetting('editorFont');

  async function applyTemplateToCompose(fields: ComposeFields): Promise<CommandResult> {
    const losses = describeLosses(fields, t);
    if (losses.length > 0) {
      const { isConfirmed } = await confirm({
        title: t('template.sure.to.insert.template'),
        content: (
          <div style={{ display: 'flex', flexDirection: 'column', gap: 8 }}>
            {losses.map((loss) => (
              <div key={loss}>{loss}</div>
            ))}
          </div>
        ),
        okText: t('template.apply'),
        cancelText: t('misctext.cancel'),
        isDestructive: true,
      });
      // No setter has run yet, so cancelling leaves each field untouched.
      if (!isConfirmed) return failed;
    }
    applyTemplateToMailFields({ ...fields, editorFontStyle });
    return succeeded;
  }
  return { applyTemplateToCompose };
}
