import { renderFeature } from 'corvane-testing/feature';
import { createRef, useEffect, useRef, useState } from 'react';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FeatureSet } from '#web/hooks/index.ts';
import {
  type BesideEditorProps,
  type ClassicEditorProps,
  type Contribution,
  ContributionsContext,
  contributeView,
} from '#web/service/contributions/index.ts';
import { CompactComposePage, type CompactComposePageHandle } from '../index.ts';
import { bodyEditor, loadSignatures } from '../testing/composeWindow.ts';

async function renderCompose(contribution: Contribution, features: Partial<FeatureSet> = {}) {
  const feature = await renderFeature(<div />, { features });
  await loadSignatures(feature.sdk);
  const composer = feature.sdk.mailSDK.createComposeNewMailRM({ to: [], subject: 'Berth 12' });
  const pageRef = createRef<CompactComposePageHandle>();
  feature.rerender(
    <ContributionsContext value={[contribution]}>
      <div style={{ width: 900, height: 600 }}>
        <CompactComposePage ref={pageRef} composer={composer} onClose={() => undefined} />
      </div>
    </ContributionsContext>,
  );
  return { composer, pageRef };
}

function ChangeCounter({ editor, setAssistant }: BesideEditorProps) {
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
  useEffect(() => {
    setAssistant({
      mode: 'ai-toolbar',
      content: <button type="button">Write for me</button>,
      aiPanelVisible: false,
      hasInsertedAiGeneratedContent: () => false,
      highlightAiPanel: () => undefined,
      setAiPanelPromptTemplate: () => undefined,
      composeAiPanelPlaceholderGenerator: () => () => null,
      showAiPanel: () => undefined,
    });
  }, [setAssistant]);
  return <aside style={{ width: 200 }}>{count} changes</aside>;
}

it('gives a panel beside the editor its events, and takes toolbar items from it', async () => {
  await renderCompose(contributeView('compose.besideEditor', { load: async () => ChangeCounter }));
  await expect.element(page.getByRole('button', { name: 'Write for me' })).toBeVisible();
  await bodyEditor().click();
  await userEvent.keyboard('Hey');
  await expect.element(page.getByText('3 changes')).toBeVisible();
  const panel = page.getByRole('complementary').element().getBoundingClientRect();
  expect(panel.width).toBe(200);
  expect(bodyEditor().element().getBoundingClientRect().right).toBeLessThanOrEqual(panel.left);
});

function ClassicEditor({ ref, initialContent, onChange }: ClassicEditorProps) {
  const area = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    ref({
      getContent: () => area.current?.value,
      getRoot: () => area.current ?? undefined,
    });
    return () => ref(null);
  }, [ref]);
  return (
    <textarea
      ref={area}
      aria-label="Classic editor"
      defaultValue={initialContent}
      onChange={onChange}
    />
  );
}

it.each([true, false])('opens the editor that the user prefers: newer %s', async (enable) => {
  const toggle = () => expect.unreachable();
  const { composer, pageRef } = await renderCompose(
    contributeView('compose.classicEditor', { load: async () => ClassicEditor }),
    { editorV2: { enable, toggle } },
  );
  const classic = page.getByRole('textbox', { name: 'Classic editor' });
  if (enable) {
    await expect.element(bodyEditor()).toBeVisible();
    await expect.element(classic).not.toBeInTheDocument();
    return;
  }
  await classic.fill('Dear Jonas');
  await pageRef.current?.syncEditorContent();
  expect(composer.value.mailData.body.content).toContain('Dear Jonas');
});
