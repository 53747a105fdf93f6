import { haveClipboardAlone } from 'corvane-component/testing';
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { CorvaneLocalSupportedLangs } from 'corvane-utils';
import dayjs from 'dayjs';
import { Trans } from 'react-i18next';
import { afterEach, describe, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { isPageParams } from '#common/pageParams/index.ts';
import { useAppLanguage } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { startPage } from './startPage.tsx';

const mondayInMarch = '2026-03-02';

function Sample() {
  const { t } = useTranslation();
  const { language } = useAppLanguage().current;
  return (
    <>
      <h1>{language.name}</h1>
      <time>{dayjs(mondayInMarch).format('dddd D MMMM')}</time>
      <p>{t('misctext.save')}</p>
      <p>{t('maillist.progress.operation.finish', { actionDesc: 'R&D <new>' })}</p>
      <Trans
        parent="p"
        defaults="Moved to <b>{{folder}}</b>"
        values={{ folder: 'R&D <b>new</b>' }}
        components={{ b: <strong /> }}
      />
    </>
  );
}

let pageInUse: ReturnType<typeof startPage> | undefined;

function openSample(params: string) {
  const url = new URL('https://app.localhost/dist/index.html');
  url.searchParams.set('app-view-params', params);
  const container = document.createElement('div');
  document.body.append(container);
  pageInUse = startPage({
    container,
    url: url.href,
    isParams: isPageParams,
    changeAppLanguage: async () => ok(),
    render: () => <Sample />,
  });
  return pageInUse;
}

afterEach(() => {
  pageInUse?.dispose();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

it('uses the language it was opened for, and follows changes', async () => {
  const { syncExternalLanguage } = openSample(
    JSON.stringify({ language: 'fr_FR', supportedLangs: CorvaneLocalSupportedLangs }),
  );
  await expect.element(page.getByText('lundi 2 mars')).toBeVisible();
  await expect.element(page.getByRole('heading')).toHaveTextContent('Français');
  await expect.element(page.getByText('Enregistrer')).toBeVisible();
  await expect.element(page.getByText('R&D <new> : terminé')).toBeVisible();
  await expect.element(page.getByRole('strong')).toHaveTextContent('R&D <b>new</b>');

  syncExternalLanguage('pt_PT');
  await expect.element(page.getByText('Segunda-feira 2 Março')).toBeVisible();
  await expect.element(page.getByText('Guardar')).toBeVisible();
  expect(document.documentElement.lang).toBe('pt-PT');
});

describe('with the clipboard', () => {
  haveClipboardAlone();

  it('gives other programs the selected text, without the colors of the theme', async () => {
    openSample(JSON.stringify({ language: 'en_US', supportedLangs: CorvaneLocalSupportedLangs }));
    const line = page.getByText('Monday 2 March');
    await expect.element(line).toBeVisible();
    getSelection()?.selectAllChildren(line.element());
    await userEvent.copy();
    const pasted = new Promise<DataTransfer['types'] | undefined>((resolve) => {
      const read = (event: ClipboardEvent) => resolve(event.clipboardData?.types);
      window.addEventListener('paste', read, { once: true });
    });
    await userEvent.paste();
    expect(await pasted).toEqual(['text/plain']);

    const dataTransfer = new DataTransfer();
    for (const type of ['text/plain', 'text/html']) dataTransfer.setData(type, 'Monday');
    line.element().dispatchEvent(new DragEvent('dragstart', { bubbles: true, dataTransfer }));
    expect(dataTransfer.types).toEqual(['text/plain']);
    const addFormats = () => dataTransfer.setData('text/html', '<b>Monday</b>');
    line.element().addEventListener('dragstart', addFormats);
    line.element().dispatchEvent(new DragEvent('dragstart', { bubbles: true, dataTransfer }));
    expect(dataTransfer.getData('text/html')).toBe('<b>Monday</b>');
  });
});

test.each([
  ['{', GlobalErrCode.JSON_PARSE_SYNTAX_ERROR],
  ['5', GlobalErrCode.RESOLVE_APP_VIEW_PARAMS_KEY_NOT_FOUND],
])('shows what is wrong when its parameters are %s', async (params, code) => {
  vi.spyOn(console, 'error').mockReturnValue();
  openSample(params);
  await expect.element(page.getByText(new RegExp(`can't be opened.*${code}`))).toBeVisible();
});
