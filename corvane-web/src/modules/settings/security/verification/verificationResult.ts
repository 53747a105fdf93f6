/** The hooks report their own failures; a caller only stops unless `isSuccess` is true. */
export type VerificationResult = { isSuccess: boolean };

export const passed: VerificationResult = { isSuccess: true };
export const notPassed: VerificationResult = { isSuccess: false };

/** The result of a verification dialog that closes without one. */
export const getNotPassed = () => notPassed;

export type Finishes = { onFinish: (result: VerificationResult) => void };
