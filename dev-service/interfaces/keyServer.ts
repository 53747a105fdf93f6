/*
 * Hands out the secrets and keys behind protected mail. The one-time password secret belongs to
 * the signed-in user and is wrapped by the gateway envelope. The two routes below `keyServerPath`
 * look users up by the id in the request instead, and reply with the bare JSON shapes of the SDK.
 */
import {
  keyServerPaths,
  type LoadKeyResponse,
  loadKeyRequest,
  type PublicKeysResponse,
  publicKeysRequest,
} from 'corvane-olym-crypto-sdk/development';
import { z } from 'zod';
import { json } from '../http/ServiceResponse.ts';
import { loadMailKey, readMailKey, readPasswordSecret } from '../mailKeys/mailKeys.ts';
import { type ServiceContext, signedInMailbox } from '../ServiceContext.ts';
import { envelopes } from './envelopes.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/** Where the key server responds, below the service's own URL. */
export const keyServerPath = '/olym';

const device = z.object({
  deviceId: z.string().min(1),
  deviceName: z.string(),
  deviceType: z.literal('pc'),
});

/**
 * The `uid` is compared as text, so a `uid` of 42 matches "42". `mailboxOf` is called apart from
 * its context and must not rely on `this`.
 */
function findUser({ accounts, mailboxOf }: ServiceContext, userId: string) {
  const account = accounts.list().find(({ uid }) => `${uid}` === userId);
  return account && mailboxOf(account.email);
}

/** The keys of protected mail. The gateway tells a device how it makes its one-time passwords. */
export const keyServer: ServiceInterface = (context) => [
  {
    method: 'POST',
    path: '/v2/users/me/otpSecret',
    async handle(request) {
      const mailbox = signedInMailbox(context, request);
      if (!mailbox) return envelopes.gateway.notSignedIn();
      const parsed = device.safeParse(await request.parameters());
      if (!parsed.success) return envelopes.gateway.wrongParameters(z.prettifyError(parsed.error));
      const secretKey = readPasswordSecret(mailbox, parsed.data.deviceId);
      return envelopes.gateway.success({ secretKey });
    },
  },
  {
    method: 'POST',
    path: `${keyServerPath}/${keyServerPaths.loadKey}`,
    async handle(request) {
      // `login` is the rest of the request without `userId`. Unlike the device check above,
      // `parse` throws on bad input.
      const { userId, ...login } = loadKeyRequest.parse(await request.parameters());
      const mailbox = findUser(context, userId);
      // An unknown user gets the `wrongPassword` refusal, so the reply does not say that the
      // account is missing.
      return json(
        mailbox
          ? loadMailKey(mailbox, login)
          : ({ refusal: 'wrongPassword' } satisfies LoadKeyResponse),
      );
    },
  },
  {
    method: 'POST',
    path: `${keyServerPath}/${keyServerPaths.listPublicKeys}`,
    async handle(request) {
      const { userIds } = publicKeysRequest.parse(await request.parameters());
      // Users without a mailbox or key are left out, so the reply can be shorter than the request;
      // match entries by `userId`, not by position.
      const keys = userIds.flatMap((userId) => {
        const mailbox = findUser(context, userId);
        const key = mailbox && readMailKey(mailbox);
        return key ? [{ userId, publicKey: key.publicKey, validEnd: key.validEnd }] : [];
      });
      return json({ keys } satisfies PublicKeysResponse);
    },
  },
];
