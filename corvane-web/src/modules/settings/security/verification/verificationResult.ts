/** The hooks report their own failures; a caller only stops unless `isSuccess` is true. */
export type VerificationResult = { isSuccess: boolean };

export const passed: VerificationResult = { isSuccess: true };
export const notPassed: VerificationResult = { isSuccess: false };

export type Finishes = { onFinish: (result: VerificationResult) => void };
