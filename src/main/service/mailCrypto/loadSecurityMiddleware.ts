/*
 * Chooses the security middleware by the name in the edition's configuration and hands back a
 * function that loads it, not the middleware itself.
 */
import type { SecurityMiddleware } from 'corvane-olym-crypto-sdk';
import type { CustomConfiguration } from '#common/customConfig/index.ts';

export type LoadSecurityMiddleware = () => Promise<SecurityMiddleware>;

const middlewares: Record<
  NonNullable<CustomConfiguration['securityMiddleware']>,
  LoadSecurityMiddleware
> = {
  async development() {
    // Imported here and not at the top, so that the module is loaded only when somebody calls
    // this; the type import above leaves nothing at run time.
    const { createDevelopmentMiddleware } = await import('corvane-olym-crypto-sdk/development');
    return createDevelopmentMiddleware();
  },
};

/** How to load the edition's security middleware; undefined in an edition without protected mail. */
export function findSecurityMiddleware({
  isMailCryptoSupported,
  securityMiddleware,
}: Pick<CustomConfiguration, 'isMailCryptoSupported' | 'securityMiddleware'>):
  | LoadSecurityMiddleware
  | undefined {
  return isMailCryptoSupported && securityMiddleware ? middlewares[securityMiddleware] : undefined;
}
