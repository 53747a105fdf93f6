/*
 * Checks two preparations of the start: the change to the library search path with its undoing,
 * and the settings of a development instance. The tests of the settings go through `configure`,
 * which passes a mock for the creation of directories, so that they can see whether one was asked
 * for.
 */
import { ok } from 'corvane-err-utils';
import { expect, it, vi } from 'vitest';
import { configureDesktopDevRuntime } from '../utils/devRuntime.ts';
import { searchLibrariesBeside } from './index.ts';

// The second case has no `Path` yet: it becomes `/app;` with nothing after the semicolon, and the
// undoing deletes the key, as there is no old value to set.
it.each([{ Path: 'C:\\bin' }, {}])('extends the library path and restores %j', (before) => {
  const environment: Record<string, string | undefined> = { ...before };
  const restore = searchLibrariesBeside('/app/corvane.exe', environment);
  expect(environment.Path).toBe(`/app;${before.Path ?? ''}`);
  restore();
  expect(environment).toEqual(before);
});

const configure = (env: Record<string, string>, preconfiguredUserDataPath?: string) => {
  const ensureDirectory = vi.fn(async () => ok(undefined));
  const response = configureDesktopDevRuntime({
    workspaceRoot: '/work/one',
    appDataPath: '/home/ann/.config',
    env,
    preconfiguredUserDataPath,
    ensureDirectory,
  });
  return { response, ensureDirectory };
};

it('gives each development instance a profile, and a debugging port on request', async () => {
  const plain = await configure({ CORVANE_DESKTOP_ENABLE_CDP: 'false' }).response;
  expect(plain.value).not.toHaveProperty('debuggingPort');
  const { response } = configure({
    CORVANE_DESKTOP_ENABLE_CDP: 'true',
    CORVANE_DESKTOP_DEV_INSTANCE_ID: 'two',
    CORVANE_DESKTOP_CDP_PORT: '9222',
  });
  expect((await response).value).toMatchObject({
    userDataPath: '/home/ann/.config/CorVane-dev-instances/two',
    debuggingPort: 9222,
  });
});

// Each row has one wrong input: a switch in capitals, a port above 65535, an instance ID that
// would climb out of the folder of instances, and a profile path that isn't absolute.
it.each([
  [{ CORVANE_DESKTOP_ENABLE_CDP: 'TRUE' }, undefined],
  [{ CORVANE_DESKTOP_RENDERER_PORT: '70000' }, undefined],
  [{ CORVANE_DESKTOP_DEV_INSTANCE_ID: '../x' }, undefined],
  [{}, 'relative/path'],
])('refuses %j with the profile %s before it creates anything', async (env, path) => {
  const { response, ensureDirectory } = configure(env, path);
  expect((await response).value).toMatchObject({ code: 'desktop_dev_runtime_config_invalid' });
  expect(ensureDirectory).not.toHaveBeenCalled();
});
