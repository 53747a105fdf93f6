/*
 * Manages what guards an account: two-step verification, authenticators, WeChat links, devices and
 * assistant tokens. The state lives in per-mailbox stores from `security.ts`, which the handlers
 * read, patch or update with a function over the whole list. Changes to a single entry go through
 * `changeOrRefuse`, which takes a predicate, a noun for the entry and the change to make. Handlers
 * that change something are wrapped by `write`, those that just read by `handler`.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { SecurityOperationTypes } from 'corvane-interface';
import type { Device } from 'corvane-request-routes';
import { z } from 'zod';
import type { Mailbox } from '../../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { changeOrRefuse } from '../../settings/findOrRefuse.ts';
import { qrCodeUrl } from '../../settings/qrCodeUrl.ts';
import {
  devices,
  mcpTokens,
  otpMethods,
  requireCheck,
  security,
  wechatAccounts,
} from '../../settings/security.ts';
import { flag, type Handlers, handler } from '../Handler.ts';
import { writeHandler } from './writeHandler.ts';

const write = writeHandler('SECURITY_CHANGED');

/**
 * 3,153,600,000 seconds, counting 365 days to the year.
 */
const hundredYearsInSeconds = 100 * 365 * 24 * 60 * 60;
/**
 * Passed to `changeOrRefuse` as the change: an entry replaced by undefined is dropped from the
 * list.
 */
const remove = () => undefined;

/**
 * The given fields are laid over the stored device and the rest is kept, so trust and name can
 * change independently. `deviceId` is required because it selects the entry.
 */
function changeDevice(mailbox: Mailbox, changes: Partial<Device> & Pick<Device, 'deviceId'>): void {
  devices.update(mailbox, (all) =>
    changeOrRefuse(
      all,
      ({ deviceId }) => deviceId === changes.deviceId,
      'device',
      (device) => ({ ...device, ...changes }),
    ),
  );
}

/** Second factors, devices and assistant tokens. */
export const accessHandlers: Handlers = {
  SettingsGetMfaSettings: handler({}, (_, { mailbox }) => {
    const { mfaEnabled, allowDisableMfa, mobile } = security.read(mailbox);
    // The methods are derived, not stored: SMS counts as enabled once a mobile number is set, TOTP
    // once there is at least one authenticator.
    const mfaMethods = [
      { type: 'SMS', enabled: mobile !== undefined },
      { type: 'TOTP', enabled: otpMethods.read(mailbox).length > 0 },
    ];
    return { mfaEnabled, allowDisableMfa, mfaMethods };
  }),

  SettingsUpdateMfaSettings: write(
    'Switch two-step verification',
    { mfaEnabled: flag },
    ({ mfaEnabled }, { mailbox }) => {
      // Applies in both directions: while the organisation manages the setting, it can be switched
      // neither on nor off.
      if (!security.read(mailbox).allowDisableMfa)
        throw new ServiceRefusal('mfa.enforced', 'Your organisation manages this setting.');
      // Switching off asks for a completed check, switching on does not. It has to precede the
      // patch, so that a missing check leaves the setting alone.
      if (!mfaEnabled) requireCheck(mailbox, SecurityOperationTypes.ModifySensitiveOption);
      security.patch(mailbox, { mfaEnabled });
    },
  ),

  SettingGetOtpList: handler({}, (_, { mailbox }) => ({ totpMethods: otpMethods.read(mailbox) })),

  SettingRemoveOtp: write(
    'Remove an authenticator',
    { totpMethodId: z.string() },
    ({ totpMethodId }, { mailbox }) => {
      // Comes before the update, so the authenticator stays if the check is missing.
      requireCheck(mailbox, SecurityOperationTypes.ModifySensitiveOption);
      otpMethods.update(mailbox, (all) =>
        changeOrRefuse(all, ({ id }) => id === totpMethodId, 'authenticator', remove),
      );
    },
  ),

  SettingsGetWechatInfo: handler({}, (_, { mailbox }) => ({
    accounts: wechatAccounts.read(mailbox),
    wechatEnabled: true,
    wechatQrCode: qrCodeUrl(`bind:${mailbox.account.uid}`),
  })),

  SettingsUnbindWechat: write(
    'Unlink a WeChat account',
    { wechatOpenId: z.string() },
    (given, { mailbox }) =>
      wechatAccounts.update(mailbox, (all) =>
        changeOrRefuse(
          all,
          ({ wechatOpenId }) => wechatOpenId === given.wechatOpenId,
          'link',
          remove,
        ),
      ),
  ),

  SettingGetDeviceList: handler({}, (_, { mailbox, tokens, accessToken = '' }) => ({
    devices: devices.read(mailbox).map((device) => ({
      ...device,
      isCurrent: device.deviceId === tokens.clientOf(accessToken),
    })),
  })),

  SettingUpdateDeviceTrust: write(
    'Change the trust in a device',
    { deviceId: z.string(), trust: flag },
    (changes, { mailbox }) => changeDevice(mailbox, changes),
  ),

  SettingSetDeviceCustomName: write(
    'Rename a device',
    { deviceId: z.string(), deviceCustomName: z.string().trim().max(60) },
    (changes, { mailbox }) => changeDevice(mailbox, changes),
  ),

  SettingLogoutAllDevices: write('Sign out of all devices', {}, (_, { mailbox, tokens }) => {
    // Revokes the refresh tokens by the account's address. The device entries stay in the list,
    // and their number is the answer.
    tokens.revokeRefreshTokens(mailbox.account.email);
    return { deviceCount: devices.read(mailbox).length };
  }),

  GetMcpTokens: handler({}, (_, { mailbox, origin }) => ({
    tokens: mcpTokens.read(mailbox),
    url: `${origin}/mcp`,
  })),

  CreateMcpToken: write(
    'Create an assistant token',
    {
      comment: z.string().trim().min(1).max(100),
      expireIn: z.number().int().positive().default(hundredYearsInSeconds),
    },
    ({ comment, expireIn }, { mailbox }) => {
      // One clock reading serves both times, so they differ by exactly `expireIn`; 3600 gives an
      // expiry one hour after creation.
      const now = Date.now();
      const token = {
        id: randomUUID(),
        comment,
        createTime: new Date(now).toISOString(),
        expireTime: new Date(now + expireIn * 1000).toISOString(),
      };
      // Put in front, so the newest token is listed first.
      mcpTokens.update(mailbox, (all) => [token, ...all]);
      // The secret value goes into this answer alone. The stored entry lacks it, so `GetMcpTokens`
      // cannot show it again. Its 24 random bytes make 32 base64url characters after the prefix.
      return { token: { ...token, value: `mcp_${randomBytes(24).toString('base64url')}` } };
    },
  ),

  DeleteMcpToken: write('Delete an assistant token', { id: z.string() }, (given, { mailbox }) =>
    mcpTokens.update(mailbox, (all) =>
      changeOrRefuse(all, ({ id }) => id === given.id, 'token', remove),
    ),
  ),
};
