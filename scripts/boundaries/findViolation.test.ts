import { expect, it } from 'vitest';
import { findViolation } from './findViolation.ts';

const mail = 'corvane-web/src/modules/mail/list/Row.tsx';
const check = (file: string, specifier: string) =>
  findViolation({ file, specifier, getDependencies: () => ['zod', '@scope/declared'] });

it.each([
  [mail, '#web/modules/compose/send/send.ts'],
  [mail, '../../compose/send/send.ts'],
  [mail, '../../../../../src/renderer/norvo.ts'],
  [mail, 'corvane-testing/feature'],
  ['corvane-web/src/components/Menu.tsx', '#web/modules/mail/index.ts'],
  ['src/renderer/pages/index/main.tsx', '#web/modules/mail/list/Row.tsx'],
  ['src/main/auth/login.ts', '../../../dev-service/index.ts'],
  ['src/main/auth/login.ts', '../host/browser/pipe.ts'],
  ['src/main/auth/login.ts', '#web/utils/index.ts'],
  ['src/main/host/app.ts', '#common/bridge/index.ts'],
  ['dev-service/main.ts', '../src/main/auth/login.ts'],
  ['packages/one/src/a.ts', 'corvane-utils'],
  ['packages/one/src/a.ts', '../../two/src/b.ts'],
  ['tests/e2e/inbox.test.ts', '../../src/main/index.ts'],
  ['tests/e2e/inbox.test.ts', 'corvane-core-sdk'],
])('rejects %s importing %s', (file, specifier) => {
  expect(check(file, specifier)).toEqual(expect.any(String));
});

it.each([
  [mail, '#web/modules/compose/index.ts'],
  [mail, '../navigation/tree.ts'],
  [mail, '#common/bridge/index.ts'],
  ['src/main/auth/login.test.ts', '../../../dev-service/index.ts'],
  ['src/main/auth/login.ts', '../host/index.ts'],
  ['packages/one/src/a.ts', '@scope/declared/sub'],
  ['packages/one/src/a.ts', 'node:fs'],
  ['packages/one/src/a.test.ts', 'corvane-testing/node'],
])('accepts %s importing %s', (file, specifier) => {
  expect(check(file, specifier)).toBeUndefined();
});
