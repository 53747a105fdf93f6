/** The parameters of a request for the login page. */
export interface SignInRequest {
  clientId: string;
  state: string;
  codeChallenge: string;
  codeChallengeMethod: 'S256' | 'plain';
  /** Where the code goes; to a page of the service when absent. */
  redirectUri?: string;
  email?: string;
  /** Such as "zh-CN". */
  language: string;
}

/** Reads the login page's query, or says what is wrong with it. */
export function readSignInRequest(query: URLSearchParams): SignInRequest | string {
  const clientId = query.get('client_id');
  const state = query.get('state');
  const codeChallenge = query.get('code_challenge');
  const codeChallengeMethod = query.get('code_challenge_method') ?? 'plain';
  const redirectUri = query.get('redirect_uri') ?? undefined;

  if (query.get('response_type') !== 'code') return 'The response type must be “code”.';
  if (!clientId || !state || !codeChallenge) {
    return 'The client must send its id, a state and a code challenge.';
  }
  if (codeChallengeMethod !== 'S256' && codeChallengeMethod !== 'plain') {
    return `The challenge method ${codeChallengeMethod} is unknown.`;
  }
  if (redirectUri !== undefined && !isClientAddress(redirectUri)) {
    return `Codes never go to ${redirectUri}.`;
  }
  const email = query.get('email') ?? undefined;
  const language = query.get('lang') ?? 'en';
  return { clientId, state, codeChallenge, codeChallengeMethod, redirectUri, email, language };
}

/** Codes go to the client on this machine only: its own scheme, or a server on loopback. */
function isClientAddress(redirectUri: string): boolean {
  const url = URL.parse(redirectUri);
  if (url?.protocol === 'corvanedesktop:') return true;
  return url?.protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(url.hostname);
}
