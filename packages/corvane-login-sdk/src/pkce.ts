import { createHash, randomBytes } from 'node:crypto';

const verifierLength = 128;

export type CodeChallengeMethod = 'S256' | 'plain';

/** A random text of the characters that a code verifier may have. */
export function generateCodeVerifier(length: number): string {
  return randomBytes(length).toString('base64url').slice(0, length);
}

/** A fresh code verifier and the challenge that the login page gets in its place. */
export function generateCodeVerifierAndChallenge(method: CodeChallengeMethod): {
  codeVerifier: string;
  codeChallenge: string;
} {
  const codeVerifier = generateCodeVerifier(verifierLength);
  const digest = () => createHash('sha256').update(codeVerifier).digest('base64url');
  return { codeVerifier, codeChallenge: method === 'S256' ? digest() : codeVerifier };
}

/** A fresh state, which ties the code that comes back to this attempt. */
export function generateState(): string {
  return generateCodeVerifier(verifierLength);
}
