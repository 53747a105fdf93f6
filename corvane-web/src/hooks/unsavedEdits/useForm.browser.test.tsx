import type { Person } from 'corvane-spec';
import type { TestBackend } from 'corvane-testing/browser';
import { renderFeature, whenFormsKept } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { failed, succeeded } from '../interaction/commandResult.ts';
import { type FormOptions, useForm } from './useForm.ts';
import { UnsavedEditsContext, useUnsavedEdits } from './useUnsavedEdits.ts';

const toPerson = (name: string): Person => ({ name, email: `${name}@harbour.example` });
const [ann, ben, cleo, dai] = [toPerson('ann'), toPerson('ben'), toPerson('cleo'), toPerson('dai')];

const stored = { title: 'Berth 3', text: 'Closed', code: '', readers: [ann, ben] };
type Notice = typeof stored;

const save = vi.fn<FormOptions<Notice>['save']>();

function NoticeForm({ saved }: { saved: Notice }) {
  const form = useForm({ id: 'notice', saved, save, lists: ['readers'], secrets: ['code'] });
  const readers = form.list('readers');
  return (
    <div ref={form.fieldsRef}>
      {(['title', 'text', 'code'] as const).map((name) => (
        <input key={name} aria-label={name} {...form.field(name)} />
      ))}
      <p>{readers.value.map(({ name }) => name).join()}</p>
      <button type="button" onClick={() => readers.onChange([ben, cleo])}>
        Choose
      </button>
      <button type="button" disabled={!form.isChanged} onClick={form.submit}>
        Save
      </button>
    </div>
  );
}

const field = (name: string) => page.getByRole('textbox', { name });
const button = (name: string) => page.getByRole('button', { name });

const Dialog = ({ saved }: { saved: Notice }) => (
  <UnsavedEditsContext value={useUnsavedEdits()}>
    <NoticeForm saved={saved} />
  </UnsavedEditsContext>
);

async function renderForm(backend?: TestBackend) {
  const rendered = await renderFeature(<Dialog saved={stored} />, { backend });
  return { ...rendered, store: (saved: Notice) => rendered.rerender(<Dialog saved={saved} />) };
}

it('saves what was changed, and keeps it after a failure, while others change the rest', async () => {
  const { store } = await renderForm();
  await field('title').fill('Berth 4');
  await button('Choose').click();
  const others = { ...stored, text: 'Open', readers: [ann, ben, dai] };
  store(others);
  await expect.element(field('text')).toHaveValue('Open');
  await expect.element(page.getByText('ben,dai,cleo')).toBeVisible();

  save.mockResolvedValueOnce(failed);
  await button('Save').click();
  const readers = [ben, dai, cleo];
  expect(save.mock.lastCall?.[0]).toEqual({ title: 'Berth 4', readers });
  await expect.element(field('title')).toHaveValue('Berth 4');

  const saved = { ...others, title: 'Berth 4', readers };
  save.mockImplementationOnce(async (_, { values, applyEdits }) => {
    expect(values).toEqual(saved);
    expect(applyEdits({ ...stored, readers: [dai] }).readers).toEqual([dai, cleo]);
    store(saved);
    return succeeded;
  });
  await button('Save').click();
  await expect.element(button('Save')).toBeDisabled();
  store({ ...saved, title: 'Berth 5' });
  await expect.element(field('title')).toHaveValue('Berth 5');
});

it('brings back the edits of a form that ended without warning, but no secret', async () => {
  const { backend, sdk, close } = await renderForm();
  await field('code').fill('4711');
  await field('text').fill('');
  await button('Choose').click();
  const edits = { text: '', readers: { added: [cleo], removed: [ann] } };
  await whenFormsKept(sdk, [edits]);
  close();

  const next = await renderForm(backend);
  await expect.element(page.getByText('ben,cleo')).toBeVisible();
  await expect.element(field('text')).toHaveValue('');
  await expect.element(field('code')).toHaveValue('');
  save.mockResolvedValueOnce(succeeded);
  await button('Save').click();
  await whenFormsKept(next.sdk, []);
});
