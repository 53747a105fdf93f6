const { env } = process;

/** A development run: pages come from the development server. */
export const isInDevEnv = env.CORVANE_DESKTOP_ENV === 'development';

/** The commit that the build was made from; the bundler fills it in. Empty when run from source. */
export const buildCommitId = process.env.CORVANE_BUILD_COMMIT_ID ?? '';

/** Shows the interface for several accounts, whatever the service says. */
export const envForceMultiAccountUi = env.USE_ACCOUNT_SESSION_V2 === 'true';

/** Every account keeps attachments offline, whatever its own switch says. */
export const envForceOfflineAttachmentCache =
  isInDevEnv && env.ENABLE_OFFLINE_ATTACHMENT_CACHE === 'true';
