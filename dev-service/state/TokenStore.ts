import { createHash, randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';

/** The tokens that a sign-in or a refresh hands out. */
export interface IssuedTokens {
  accessToken: string;
  refreshToken: string;
  expiresInSeconds: number;
}

/** A sign-in that a user has confirmed and a client may redeem once. */
export interface SignInGrant {
  email: string;
  /** Who signs in to the mailbox, if that isn't its owner. */
  delegate: string | null;
  clientId: string;
  codeChallenge: string;
  codeChallengeMethod: 'S256' | 'plain';
}

const accessTokenSeconds = 2 * 60 * 60;
const codeMilliseconds = 5 * 60 * 1000;

export const tokenTables = `
  CREATE TABLE codes (
    code TEXT PRIMARY KEY,
    email TEXT NOT NULL,
    delegate TEXT,
    clientId TEXT NOT NULL,
    codeChallenge TEXT NOT NULL,
    codeChallengeMethod TEXT NOT NULL,
    expiresAt INTEGER NOT NULL
  );
  CREATE TABLE tokens (
    token TEXT PRIMARY KEY,
    kind TEXT NOT NULL CHECK (kind IN ('access', 'refresh')),
    email TEXT NOT NULL COLLATE NOCASE,
    delegate TEXT COLLATE NOCASE,
    clientId TEXT NOT NULL,
    expiresAt INTEGER
  );
`;

/** Who is signed in: authorisation codes, access tokens and refresh tokens. */
export class TokenStore {
  readonly #database: Database;

  constructor(database: Database) {
    this.#database = database;
  }

  /** Makes the code that the login page hands back to the client. */
  createCode(grant: SignInGrant): string {
    const code = randomUUID();
    this.#database
      .prepare(
        `INSERT INTO codes VALUES
          (@code, @email, @delegate, @clientId, @codeChallenge, @codeChallengeMethod, @expiresAt)`,
      )
      .run({ ...grant, code, expiresAt: Date.now() + codeMilliseconds });
    return code;
  }

  /** Exchanges a code for tokens; whatever comes of it, the code is used up. */
  redeemCode(code: string, clientId: string, codeVerifier: string): IssuedTokens | undefined {
    const grant = this.#database
      .prepare<[string], SignInGrant & { expiresAt: number }>(
        'DELETE FROM codes WHERE code = ? RETURNING *',
      )
      .get(code);
    if (!grant || grant.expiresAt < Date.now() || grant.clientId !== clientId) return undefined;
    const challenge =
      grant.codeChallengeMethod === 'plain'
        ? codeVerifier
        : createHash('sha256').update(codeVerifier).digest('base64url');
    return challenge === grant.codeChallenge
      ? this.issue(grant.email, clientId, grant.delegate)
      : undefined;
  }

  /** Returns new tokens for a refresh token, which stays good until it is revoked. */
  refresh(refreshToken: string, clientId: string): IssuedTokens | undefined {
    const owner = this.#database
      .prepare<[string, string], Pick<SignInGrant, 'email' | 'delegate'>>(
        "SELECT email, delegate FROM tokens WHERE token = ? AND clientId = ? AND kind = 'refresh'",
      )
      .get(refreshToken, clientId);
    return owner && this.issue(owner.email, clientId, owner.delegate);
  }

  /** Signs an email address in without the login page. */
  issue(email: string, clientId: string, delegate: string | null = null): IssuedTokens {
    const accessToken = randomUUID();
    const refreshToken = randomUUID();
    const insert = this.#database.prepare('INSERT INTO tokens VALUES (?, ?, ?, ?, ?, ?)');
    const expiresAt = Date.now() + accessTokenSeconds * 1000;
    insert.run(accessToken, 'access', email, delegate, clientId, expiresAt);
    insert.run(refreshToken, 'refresh', email, delegate, clientId, null);
    return { accessToken, refreshToken, expiresInSeconds: accessTokenSeconds };
  }

  /** The email address that an access token belongs to, unless the token is unknown or expired. */
  ownerOf(accessToken: string): string | undefined {
    return this.#database
      .prepare<[string, number], { email: string }>(
        "SELECT email FROM tokens WHERE token = ? AND kind = 'access' AND expiresAt > ?",
      )
      .get(accessToken, Date.now())?.email;
  }

  /** The colleague who uses the mailbox of an access token in its owner's place. */
  delegateOf(accessToken: string): string | undefined {
    const delegate = this.#database
      .prepare<[string], string | null>('SELECT delegate FROM tokens WHERE token = ?')
      .pluck()
      .get(accessToken);
    return delegate ?? undefined;
  }

  /** The client that a token was issued to. */
  clientOf(token: string): string | undefined {
    return this.#database
      .prepare<[string], string>('SELECT clientId FROM tokens WHERE token = ?')
      .pluck()
      .get(token);
  }

  /** Access tokens stay valid until they expire. */
  revokeRefreshTokens(email: string): void {
    this.#database.prepare("DELETE FROM tokens WHERE email = ? AND kind = 'refresh'").run(email);
  }

  /** Expires an account's access tokens; its refresh tokens stay valid. */
  expireAccessTokens(email: string): void {
    this.#database.prepare("DELETE FROM tokens WHERE email = ? AND kind = 'access'").run(email);
  }

  /** Signs a colleague out of a mailbox. */
  revokeDelegate(email: string, delegate: string): void {
    this.#database
      .prepare('DELETE FROM tokens WHERE email = ? AND delegate = ?')
      .run(email, delegate);
  }

  /** Ends all tokens of an email address, so that it must sign in again. */
  revokeAll(email: string): void {
    this.#database.prepare('DELETE FROM tokens WHERE email = ?').run(email);
  }
}
