import { useEffect, useState } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import type { SignInRequest, SignInStep } from '#common/bridge/login.ts';
import { norvo } from '../../norvo.ts';

/** An attempt to sign in, as its page follows it. */
export interface SignInState {
  /** How far the attempt has come; nothing while none is under way. */
  step: SignInStep | undefined;
  error: { code: string; message: string } | undefined;
  signIn(request: SignInRequest): Promise<void>;
  /** Takes back an error that the user is about to fix. */
  forgetError(): void;
}

/** Signs a user in. After success the main process puts the home page into the window. */
export function useSignIn(): SignInState {
  const [step, setStep] = useState<SignInStep>();
  const [error, setError] = useState<SignInState['error']>();

  useEffect(() => norvo.login.on('signInStep', (_event, next) => setStep(next)), []);

  return {
    step,
    error,
    forgetError: () => setError(undefined),
    async signIn(request) {
      setError(undefined);
      setStep('findingService');
      const result = await callBridge(norvo.login.signIn(request));
      if (result.isOk() && result.value) return;
      setStep(undefined);
      if (result.isErr()) {
        const { code, message = '' } = result.value;
        setError({ code, message });
      }
    },
  };
}
