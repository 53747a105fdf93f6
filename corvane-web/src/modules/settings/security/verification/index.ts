export { useSensitiveOperation } from './useSensitiveOperation.tsx';
export { useValidateIdentity } from './useValidateIdentity.tsx';
export { useValidateLoginPassword } from './useValidateLoginPassword.tsx';
export { useVerifyBeforeSensitiveOperation } from './useVerifyBeforeSensitiveOperation.ts';
