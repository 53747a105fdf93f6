import { z } from 'zod';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Call, type Handlers, handler } from './Handler.ts';

/** Each mailbox has one certificate, for its main address. */
function findIdentity({ mailbox: { account } }: Call, email: string) {
  if (email.toLowerCase() !== account.email) return undefined;
  return { id: `certificate:${account.email}`, subject: account.email };
}

export const smimeHandlers: Handlers = {
  SettingGetSMIMEConfig: handler({ email: z.string() }, ({ email }, call) => ({
    activeIdentityId: findIdentity(call, email)?.id,
    signatureEnabled: false,
    encryptEnabled: false,
  })),

  SettingGetSMIMEIdentityDetail: handler(
    { email: z.string(), identityId: z.string() },
    ({ email, identityId }, call) => {
      const identity = findIdentity(call, email);
      if (identity?.id === identityId) return { identity };
      throw new ServiceRefusal('smime.certNotFound', `${email} has no such certificate.`);
    },
  ),
};
