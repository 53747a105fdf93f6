import { bodySpecialClassNames } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { parseInertHtml } from 'corvane-utils/dom';
import type { TemplateDialogContent } from '#web/modules/templates/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import type { TemplateContext } from './useTemplateContext.ts';

export type ShowTemplate = (request: {
  initialContentType: TemplateDialogContent['contentType'];
}) => void;

/** Whoever uses a template adds their own signature. */
function removeSignatures(html: string): string {
  const { body } = parseInertHtml(html);
  for (const block of body.querySelectorAll(`.${bodySpecialClassNames.signature}`)) block.remove();
  return body.innerHTML;
}

/** An automatic save may start meanwhile and replace the draft: then the newer one is needed. */
export async function saveCurrentDraft(composer: Pick<Composer, 'saveDraft'>) {
  const save = () =>
    composer.saveDraft({ ignoreUnreadyAttachments: true, requireDraftMailId: true });
  let saved = await save();
  while (saved.isErr() && saved.value.code === GlobalErrCode.MAIL_COMPOSE_DRAFT_SAVE_OVERTAKEN) {
    saved = await save();
  }
  return saved;
}

/** Returns the function that opens the template dialog. Opening it saves nothing. */
export function createShowTemplate({
  templates,
  composer,
  apiOrigin,
  writeBody,
  listMailIds,
}: {
  templates: TemplateContext;
  composer: Composer;
  apiOrigin: string;
  writeBody: () => Promise<void>;
  listMailIds: () => readonly string[];
}): ShowTemplate {
  const show = (initialContentInfo: TemplateDialogContent) =>
    templates.showTemplate({ onUseTemplate: templates.applyTemplate, initialContentInfo });

  async function getMailId() {
    await writeBody();
    return saveCurrentDraft(composer);
  }

  return ({ initialContentType: contentType }) => {
    if (contentType === 'viewAll') return show({ contentType, templateType: 'personal' });
    show({
      contentType,
      editorSource: 'new',
      prepareTemplateContentForEditing: templates.createPrepareTemplateContentForEditingByMailId({
        apiOrigin,
        getMailId,
        listMailIds,
        isSeparatedSend: composer.value.mailData.separatedSend,
        onProcessMailContent: removeSignatures,
      }),
    });
  };
}
