import { colleagueEmail as email } from 'corvane-testing/browser';
import { it } from 'vitest';
import { failNext, renderSettings, shown, text } from '../testing/renderSettings.tsx';
import { useHasMigrationTaskV2 } from './useHasMigrationTaskV2.ts';

const Probe = () => <p>{JSON.stringify(useHasMigrationTaskV2())}</p>;

it.each([
  ['a waiting task', true, false, { hasMigrationTaskV2: true, hasUnStartedMigrationTaskV2: true }],
  ['the feature off', false, false, { hasMigrationTaskV2: false }],
  ['a failed load', true, true, { hasMigrationTaskV2: false }],
])('settles with %s', async (_, enableV2MigrateAPI, fails, expected) => {
  const settings = await renderSettings(undefined, {
    accounts: [email],
    features: { enableV2MigrateAPI },
  });
  await settings.control.addMigrationTask({
    email,
    sourceAccount: 'old@postbox.example',
    statusCode: 'WAIT_FOR_PASSWORD',
  });
  if (fails) await failNext(settings, 'MigrateGetMigrationTasksV2');
  settings.rerender(<Probe />);
  await shown(text(JSON.stringify({ loading: false, ...expected })));
});
