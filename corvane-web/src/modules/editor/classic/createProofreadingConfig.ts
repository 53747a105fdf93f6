import { bodySpecialClassNames } from 'corvane-core-sdk';
import { Deferred, showErrorTitleTips } from 'webmail-ravelin';
import type { Editor, EditorConfig } from 'webmail-ravelin/editor';
import type { TextProofreader } from '#web/service/bodyEditor/index.ts';

/** Connects the editor's correction and spell check with the host's proofreader, once it is there. */
export function createProofreadingConfig() {
  let proofreader: TextProofreader | undefined;

  const config: EditorConfig = {
    cfg_unchecked_selector: Object.values(bodySpecialClassNames)
      .map((className) => `.${className}`)
      .join(),
    cfg_smartcorrect_request_func: ({ content }) =>
      Deferred.when(proofreader?.findCorrections(content)).then((result) => {
        if (!result?.isOk()) return Deferred.createRejectedDeferred(result?.value);
        const correctResult = result.value.map((corrections, index) => ({
          extend: { index: String(index) },
          edits: corrections.map(({ start, end, correction }) => ({
            pos: String(start),
            src: content[index]?.slice(start, end) ?? '',
            tgt: correction,
          })),
        }));
        return { correctResult };
      }),
    cfg_spellcheck_request_func: (words) =>
      Deferred.when(proofreader?.findSuggestions(words)).then((result) => {
        if (result?.isOk()) return result.value;
        showErrorTitleTips('smart.correct.error.fail');
        return Deferred.createRejectedDeferred(result?.value);
      }),
  };

  return {
    config,
    connect(editor: Editor, connected: TextProofreader | undefined): void {
      proofreader = connected;
      const { spellcheck } = editor.commands;
      if (editor.objectDisposed || !spellcheck) return;
      spellcheck.queryCommandState = () => (proofreader ? 0 : -1);
      editor.execCommand('smartcorrect', Boolean(connected?.isAutomatic));
      editor.nodeChanged();
    },
  };
}
