/*
 * Renders the mail editor with a finished reply as its starting content, so that tables, links,
 * lists, images and quotes show at once. The HTML is put together when the module loads, from the
 * cell helper and the chart, and goes in through initialContent. The callbacks work in the browser
 * alone: people come from a fixed list, and an uploaded image becomes an object URL.
 */
import type { MailBoxDisplayItem } from 'corvane-utils';
import { Suspense } from 'react';
import { MailEditor } from '#web/modules/editor/index.ts';

export const title = 'Editor';

const people: MailBoxDisplayItem[] = [
  { name: 'Ada Brennan', addr: 'ada.brennan@example.test' },
  { name: 'Lin Wei 林伟', addr: 'lin.wei@example.test' },
  { name: '', addr: 'orders@example.test' },
];

/**
 * The SVG has to be percent-encoded. A raw # in a colour would start a URL fragment, and a raw
 * double quote would end the src attribute that the chart is put into.
 */
const chart = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="240" height="96"><rect width="240" height="96" fill="#dce9ff"/><path d="M16 80 72 48l48 16 104-48" fill="none" stroke="#1f6feb" stroke-width="4"/></svg>',
)}`;

const cell = (text: string) => `<td style="border:1px solid #ababab;width:120px">${text}</td>`;
/**
 * The backslash before the first placeholder keeps it as literal text instead of a template
 * expression. Its name equals an entry of activeVariableContext below.
 */
const reply = `
  <div>Hello \${First name},</div><div><br></div>
  <div>the <b>figures</b> for the <span style="color:#E5352B">third quarter</span> are in the
    <a href="https://example.test/report">report</a>:</div>
  <table style="border-collapse:collapse">
    <tr>${['Region', 'Orders', 'Returns'].map(cell).join('')}</tr>
    <tr>${['North', '1,204', '18'].map(cell).join('')}</tr>
  </table>
  <div><br></div><div><img src="${chart}" alt="Orders by month"></div>
  <ol><li>Check the returns</li><li>Confirm by Friday</li></ol>
  <div class="corvane-signature">Ada Brennan</div>
  <blockquote class="corvane-quote"><p>Could you send me the figures?</p></blockquote>`;

/**
 * Name and address are searched as one lowercased string, so "LIN" finds Lin Wei and "orders"
 * finds the entry with an empty name. An empty query returns everyone.
 */
async function searchPeople(query: string) {
  return people.filter(({ name, addr }) =>
    `${name} ${addr}`.toLowerCase().includes(query.toLowerCase()),
  );
}

const openLinkExternal = ({ url }: { url: string }) => window.open(url);

export function Section() {
  return (
    <Suspense>
      <MailEditor
        style={{ height: 520 }}
        initialContent={reply}
        placeholder="Write your message"
        collapseQuote
        searchPeople={searchPeople}
        openLinkExternal={openLinkExternal}
        showError={alert}
        uploadImage={async (file) => URL.createObjectURL(file)}
        activeVariableContext={{ names: ['First name', 'Company'] }}
      />
    </Suspense>
  );
}
