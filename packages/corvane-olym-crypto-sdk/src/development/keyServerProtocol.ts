import { z } from 'zod';

/** What the development middleware and the stand-in's key server say to each other, as JSON. */
export const keyServerPaths = { loadKey: 'keys/load', listPublicKeys: 'keys/public' } as const;

export const loadKeyRequest = z.object({
  deviceId: z.string(),
  userId: z.string(),
  password: z.string(),
});

/** X25519 keys, as PKCS#8 and SPKI in Base64. `validEnd` is in seconds since the epoch. */
export const loadKeyResponse = z.union([
  z.object({ privateKey: z.string(), validEnd: z.number() }),
  z.object({
    refusal: z.enum(['wrongPassword', 'usedPassword', 'expiredPassword', 'noKey', 'expiredKey']),
  }),
]);
export type LoadKeyResponse = z.output<typeof loadKeyResponse>;

export const publicKeysRequest = z.object({ userIds: z.array(z.string()) });

/** Users without a key are left out. */
export const publicKeysResponse = z.object({
  keys: z.array(z.object({ userId: z.string(), publicKey: z.string(), validEnd: z.number() })),
});
export type PublicKeysResponse = z.output<typeof publicKeysResponse>;
