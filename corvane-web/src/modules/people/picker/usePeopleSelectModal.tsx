import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { lazy, Suspense } from 'react';
import { useDialogPromise } from '#web/hooks/index.ts';
import type { SelectedPeople, SelectPeopleParams } from './selection.ts';

const PeopleSelectModal = lazy(async () => ({
  default: (await import('./PeopleSelectModal.tsx')).PeopleSelectModal,
}));

const cancelled = (): EitherResult<SelectedPeople> =>
  err({ code: GlobalErrCode.PEOPLE_SELECT_MODAL_CANCEL, reason: 'user cancel people select' });

/** `selectPeople` opens the picker in `modalPlaceholder`, and resolves to an Err on cancel. */
export function usePeopleSelectModal() {
  const { dialog, open: selectPeople } = useDialogPromise<
    SelectPeopleParams,
    EitherResult<SelectedPeople>
  >(cancelled);
  const modalPlaceholder = dialog && (
    <Suspense key={dialog.key}>
      <PeopleSelectModal
        {...dialog.params}
        onOk={(people) => dialog.finish(ok(people))}
        onCancel={() => dialog.finish(cancelled())}
      />
    </Suspense>
  );
  return { modalPlaceholder, selectPeople };
}
