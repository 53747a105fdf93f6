import { useRef } from 'react';

/** Ends an edit when its input loses the focus, but not while an operation of the owner runs. */
export function useInputBlur(endEdit: () => void) {
  const runningOperations = useRef(0);
  const hasIgnoredBlur = useRef(false);

  const handleInputBlur = () => {
    hasIgnoredBlur.current = runningOperations.current > 0;
    if (!hasIgnoredBlur.current) endEdit();
  };
  const handleInputFocus = () => {
    hasIgnoredBlur.current = false;
  };
  const suppressBlurWhile = async <Outcome>(run: () => Promise<Outcome>): Promise<Outcome> => {
    runningOperations.current += 1;
    try {
      return await run();
    } finally {
      runningOperations.current -= 1;
      // Text that was left behind meanwhile must not be missing when the mail is sent.
      if (hasIgnoredBlur.current) handleInputBlur();
    }
  };

  return { handleInputBlur, handleInputFocus, suppressBlurWhile };
}
