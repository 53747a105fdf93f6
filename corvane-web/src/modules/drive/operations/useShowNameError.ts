import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import { type ShowError, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

export const maxNameLength = 255;

export function useShowNameError(): ShowError {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  return (error: BasicError, fallbackKey) => {
    if (error.code !== GlobalErrCode.DRIVE_FILE_NAME_EMPTY) return showError(error, fallbackKey);
    void message.error(t('misctext.name.empty.err'));
  };
}
