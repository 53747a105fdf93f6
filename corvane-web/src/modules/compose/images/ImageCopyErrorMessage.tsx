import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import { ErrorMessage } from '#web/components/index.ts';
import type { CopyAction } from '#web/modules/editor/index.ts';

const causes: Partial<Record<string, 'pending' | 'tooLarge' | 'timeout'>> = {
  [GlobalErrCode.EDITOR_COPY_IMAGE_PENDING]: 'pending',
  [GlobalErrCode.EDITOR_COPY_IMAGE_TOO_LARGE]: 'tooLarge',
  [GlobalErrCode.REQUEST_TIMEOUT]: 'timeout',
  'resource-read-timeout': 'timeout',
};

export function ImageCopyErrorMessage(props: {
  error: BasicError;
  action: CopyAction;
  t: TFunction;
}) {
  const { error, action, t } = props;
  const message = t(`editor.img.${action}.${causes[error.code] ?? 'failed'}`);
  return <ErrorMessage message={message} code={error.code} t={t} />;
}
