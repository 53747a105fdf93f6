import type { ServerEntryPoint } from 'corvane-login-sdk';
import { z } from 'zod';
import type { RuntimeStartupData } from '#common/bridge/globalData.ts';

const fields = z.record(z.string(), z.unknown());

/** The parts of the start-up data that every client reads. */
const runtimeStartupDataSchema = z.object({
  environment: fields,
  userProfile: fields,
  userSettings: fields.optional(),
  domainConfig: fields,
});

const versionHeader = z.object({ schemaVersion: z.number() });

const snapshotV1 = z.object({
  schemaVersion: z.literal(1),
  site: z.string(),
  serverEntryPoint: z.object({
    webmailServer: z.url(),
    coreApiServer: z.url(),
    corVaneGateway: z.url(),
    ssoGateway: z.url(),
    pushGateway: z.url(),
    streamServer: z.url(),
  }),
  customConfig: z.record(z.string(), z.string()),
  bootstrapConfig: runtimeStartupDataSchema,
});

/** All that an account needs to start before it can talk to its service. */
export type RuntimeBootstrapSnapshot = z.infer<typeof snapshotV1>;

export type SnapshotValidation =
  | { status: 'valid'; value: RuntimeBootstrapSnapshot }
  | { status: 'invalid'; reason: 'unsupportedVersion' | 'invalidSchema' };

/** Builds the snapshot of a running account; it shares nothing with the data that it is built from. */
export function createRuntimeBootstrapSnapshotV1({
  serverEntryPoint,
  site,
  startupInfo,
  customConfig,
}: {
  serverEntryPoint: ServerEntryPoint;
  site: string;
  startupInfo: RuntimeStartupData;
  customConfig: Record<string, string>;
}): RuntimeBootstrapSnapshot {
  const { webmailServer, coreApiServer, corVaneGateway, ssoGateway, pushGateway, streamServer } =
    serverEntryPoint;
  return {
    schemaVersion: 1,
    site,
    serverEntryPoint: {
      webmailServer,
      coreApiServer,
      corVaneGateway,
      ssoGateway,
      pushGateway,
      streamServer,
    },
    customConfig: { ...customConfig },
    bootstrapConfig: createRuntimeBootstrapConfig(startupInfo),
  };
}

/** The start-up data without the keys of one session, which are worth nothing at the next start. */
function createRuntimeBootstrapConfig(startupInfo: RuntimeStartupData): RuntimeStartupData {
  const { environment, userProfile, userSettings, domainConfig } = structuredClone(startupInfo);
  delete environment.browserSessionKey;
  delete userProfile.attachToken;
  return { environment, userProfile, ...(userSettings && { userSettings }), domainConfig };
}

/** Checks a decoded snapshot. */
export function parseSnapshotValue(value: unknown): SnapshotValidation {
  const header = versionHeader.safeParse(value);
  if (header.success && header.data.schemaVersion !== 1) {
    return { status: 'invalid', reason: 'unsupportedVersion' };
  }
  const snapshot = snapshotV1.safeParse(value);
  return snapshot.success
    ? { status: 'valid', value: snapshot.data }
    : { status: 'invalid', reason: 'invalidSchema' };
}
