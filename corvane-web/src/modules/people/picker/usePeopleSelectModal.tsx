/*
 * Offers the people picker as a function that returns a promise. `selectPeople` shows
 * `AwaitedModal`, whose buttons both end in `onFinish`, with an Ok or an Err. The caller has to
 * render `modalPlaceholder`, since the dialog lives there.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { useCallback } from 'react';
import { showChoosing } from '#web/utils/index.ts';
import { lazyDialog } from '#web/utils/lazyDialog.ts';
import type { SelectedPeople, SelectPeopleParams } from './selection.ts';

const PeopleSelectModal = lazyDialog(
  async () => (await import('./PeopleSelectModal.tsx')).PeopleSelectModal,
);

/**
 * A function, because it serves both the cancel button and `useComponentToImperativeAPI`, and
 * builds a new result for each call.
 */
const getCancelled = (): EitherResult<SelectedPeople> =>
  err({ code: GlobalErrCode.PEOPLE_SELECT_MODAL_CANCEL, reason: 'user cancel people select' });

function AwaitedModal({
  onFinish,
  ...params
}: SelectPeopleParams & { onFinish: (people: EitherResult<SelectedPeople>) => void }) {
  return (
    <PeopleSelectModal
      {...params}
      onOk={(people) => onFinish(ok(people))}
      onCancel={() => onFinish(getCancelled())}
    />
  );
}

/** `selectPeople` opens the picker in `modalPlaceholder`, and resolves to an Err on cancel. */
export function usePeopleSelectModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal, getCancelled);
  // Keeps its identity while `show` does, so callers can list it as a hook dependency.
  const selectPeople = useCallback(
    (params: SelectPeopleParams) => showChoosing(show, params),
    [show],
  );
  return { selectPeople, modalPlaceholder: ctxHolder };
}
