import { renderFeature } from 'corvane-testing/feature';
import { useEffect, useState } from 'react';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  type BesideEditorProps,
  type ComposeAssistantPlaceProps,
  type Contribution,
  ContributionsContext,
  contributeView,
} from '#web/service/contributions/index.ts';
import { CompactComposePage } from '../index.ts';
import { bodyEditor, loadSignatures } from '../testing/composeWindow.ts';

async function renderCompose(...contributions: Contribution[]) {
  const feature = await renderFeature(<div />);
  await loadSignatures(feature.sdk);
  const composer = feature.sdk.mailSDK.createComposeNewMailRM({ to: [], subject: 'Berth 12' });
  feature.rerender(
    <ContributionsContext value={contributions}>
      <div style={{ width: 900, height: 600 }}>
        <CompactComposePage composer={composer} onClose={() => undefined} />
      </div>
    </ContributionsContext>,
  );
}

function ChangeCounter({ editor }: BesideEditorProps) {
  const [count, setCount] = useState(0);
  useEffect(
    () =>
      editor.addPlugin({
        getName: () => 'ChangeCounter',
        initialize: () => undefined,
        dispose: () => undefined,
        onPluginEvent: ({ eventType }) => eventType === 'input' && setCount((last) => last + 1),
      }),
    [editor],
  );
  return <aside style={{ width: 200 }}>{count} changes</aside>;
}

function Assistant({ setAssistant }: ComposeAssistantPlaceProps) {
  useEffect(() => {
    setAssistant({
      mode: 'ai-toolbar',
      content: <button type="button">Write for me</button>,
      openAssistant: () => undefined,
      hasInsertedAiGeneratedContent: () => false,
    });
  }, [setAssistant]);
  return null;
}

it('gives a panel beside the editor its events, and takes toolbar items from it', async () => {
  await renderCompose(
    contributeView('compose.besideEditor', { load: async () => ChangeCounter }),
    contributeView('compose.assistant', { load: async () => Assistant }),
  );
  await expect.element(page.getByRole('button', { name: 'Write for me' })).toBeVisible();
  await bodyEditor().click();
  await userEvent.keyboard('Hey');
  await expect.element(page.getByText('3 changes')).toBeVisible();
  const panel = page.getByRole('complementary').element().getBoundingClientRect();
  expect(panel.width).toBe(200);
  expect(bodyEditor().element().getBoundingClientRect().right).toBeLessThanOrEqual(panel.left);
});
