import { sampleEmail, startTestRuntime } from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';
import { startDevService } from '../../../dev-service/index.ts';
import { keepSignInCookies, readSignInCookies } from './signInCookies.ts';

it('remembers the cookies of all sign-ins of an account', async () => {
  const service = await startDevService();
  const runtime = await startTestRuntime(service);
  onTestFinished(async () => {
    await runtime.stop();
    await service.stop();
  });
  await runtime.signIn(sampleEmail);
  const cookie = (name: string, value: string) => ({
    name,
    value,
    domain: 'login.example',
    path: '/',
    httpOnly: true,
    secure: true,
  });
  await keepSignInCookies(runtime, sampleEmail, [cookie('login', 'a'), cookie('sso', 'a')]);
  await keepSignInCookies(runtime, sampleEmail, [cookie('sso', 'b')]);
  const kept = await readSignInCookies(runtime, sampleEmail);
  expect(kept.map(({ name, value }) => name + value)).toEqual(['logina', 'ssob']);
});
