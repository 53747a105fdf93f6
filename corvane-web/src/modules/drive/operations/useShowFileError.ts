import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { joinSentences, listFirstNames } from '#web/utils/strings.ts';

export const maxNameLength = 255;

type FailureKey = Extract<ParseKeys, `drive.${string}.failed`>;

/** Says which files a failure is about: by then, the user may be working on others. */
export function useShowFileError() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  return (error: BasicError, key: FailureKey, fileNames: readonly string[]): void => {
    if (error.code === GlobalErrCode.DRIVE_FILE_NAME_EMPTY) {
      return void message.error(t('misctext.name.empty.err'));
    }
    const summary = t(key, { names: listFirstNames(fileNames) });
    showError({ ...error, message: joinSentences(summary, error.message) }, key);
  };
}
