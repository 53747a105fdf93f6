import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useUserAgent } from '../host/userAgent.ts';

/** Returns a function that copies plain text and says whether the clipboard took it. */
export function useCopyText() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  return (text: string) =>
    navigator.clipboard.writeText(text).then(
      () => void message.success(t('common.copy.clipboard.success')),
      () => void message.error(t('common.copy.clipboard.error')),
    );
}
