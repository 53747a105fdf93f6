import { renderFeature } from 'corvane-testing/feature';
import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AppContextProvider, type MailInterface, useApp } from '#web/hooks/index.ts';
import { bothBodyViews } from '../testing/bothBodyViews.ts';
import type { WebmailHtmlRendererProps } from './bodyProps.ts';
import { WebmailHtmlRenderer } from './WebmailHtmlRenderer.tsx';

const inBody = () => page.frameLocator(page.getByTitle('Mail body'));

function BodyWithCompose({
  startCompose,
  ...props
}: WebmailHtmlRendererProps & Pick<MailInterface, 'startCompose'>) {
  const app = useApp();
  return (
    <AppContextProvider api={{ ...app, mail: { ...app.mail, startCompose } }}>
      <WebmailHtmlRenderer {...props} />
    </AppContextProvider>
  );
}

describe.each(bothBodyViews)('in the $view view', ({ options }) => {
  it('starts a mail from a mailto link, with its text escaped', async () => {
    const startCompose = vi.fn();
    const body = '<a href="mailto:ann@hollin.example?subject=Hi&body=%3Cb%3E%0D%0Anext">Write</a>';
    await renderFeature(<BodyWithCompose body={body} startCompose={startCompose} />, options);
    await inBody().getByText('Write').click();
    expect(startCompose).toHaveBeenCalledExactlyOnceWith({
      to: [{ name: 'ann', email: 'ann@hollin.example' }],
      cc: [],
      bcc: [],
      subject: 'Hi',
      body: { content: '&lt;b&gt;<br>next', contentType: 'html' },
    });
  });

  it('opens and copies a link from its menu, unless the text of the link is selected', async () => {
    const startCompose = vi.fn();
    const copy = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
    const body = '<a href="mailto:Ann%20%3Cann%40hollin.example%3E?subject=Hi">Write</a>';
    await renderFeature(<BodyWithCompose body={body} startCompose={startCompose} />, options);
    const link = inBody().getByText('Write');
    await link.click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Copy email address' }).click();
    expect(copy).toHaveBeenCalledExactlyOnceWith('ann@hollin.example');
    await expect.element(page.getByRole('menuitem')).not.toBeInTheDocument();
    await link.click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Send mail' }).click();
    expect(startCompose).toHaveBeenCalledOnce();

    await expect.element(page.getByRole('menuitem')).not.toBeInTheDocument();
    const { contentDocument } = document.querySelector('iframe') ?? expect.unreachable();
    contentDocument?.getSelection()?.selectAllChildren(contentDocument.body);
    await link.click({ button: 'right' });
    await expect.element(page.getByRole('menuitem')).not.toBeInTheDocument();
  });

  it('unfolds a quote and opens the card of a mention in it', async () => {
    const body =
      '<p>Yes</p><blockquote><span class="__tervix_at_block_from_quote_" title="ann@hollin.example">@Ann</span></blockquote>';
    await renderFeature(
      <WebmailHtmlRenderer body={body} defaultCollapsedQuote showMentionedPeopleDetail />,
      options,
    );
    const quote = document.querySelector('iframe')?.contentDocument?.querySelector('blockquote');
    expect(quote?.checkVisibility()).toBe(false);
    await inBody().getByRole('button', { name: 'Show quoted text' }).click();
    await inBody().getByText('@Ann').click();
    await expect.element(page.getByText('ann@hollin.example')).toBeVisible();
  });

  it('previews an image in a link that leads nowhere, and offers its download', async () => {
    const onDownload = vi.fn();
    const src =
      "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='80' height='80'/%3E";
    const body = `<a href="/relative"><img alt=" chart " src="${src}"></a>`;
    await renderFeature(
      <WebmailHtmlRenderer body={body} bodyImageDownloadControl={{ onDownload }} />,
      options,
    );
    await inBody().getByRole('img').click();
    await page.getByRole('button', { name: 'Download' }).click();
    expect(onDownload).toHaveBeenCalledExactlyOnceWith({ src, fileName: 'chart.svg' });
  });
});
