import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { chromium } from 'playwright-core';

// Renders the icon files in `resources`: node scripts/icons/drawApplicationIcons.ts

const plane = 'M11 16.5 38 11 31.5 37 23 28.5z';
const fold = 'M38 11 23 28.5 21.5 36 26 31.5z';
const brandMark = `<linearGradient id="g" x2="1" y2="1">
  <stop stop-color="#5B7BF0"/><stop offset="1" stop-color="#2F48B0"/></linearGradient>
  <rect width="48" height="48" rx="12" fill="url(#g)"/>
  <path d="${plane}" fill="#fff"/><path d="${fold}" fill="#C9D5FF"/>`;
const template = `<path d="${plane} ${fold}" transform="translate(-10 -9) scale(1.4)"/>`;
const newMailDot = '<circle cx="24" cy="24" r="20" fill="#E5484D" stroke="#fff" stroke-width="4"/>';

const files: [name: string, size: number, shapes: string][] = [
  ['common/CorvaneAppIcon32px.png', 32, brandMark],
  ['common/CorvaneAppIcon128px.png', 128, brandMark],
  ['common/CorvaneAppIcon1024px.png', 1024, brandMark],
  ['darwin/CorvaneTrayIcon-Template.png', 22, template],
  ['win32/icon@256.ico', 256, brandMark],
  ['win32/newMail.png', 16, newMailDot],
];

const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM_PATH ?? '/usr/bin/chromium',
});
const page = await browser.newPage({ viewport: { width: 1100, height: 1100 } });
for (const [name, size, shapes] of files) {
  await page.setContent(`<svg width="${size}" viewBox="0 0 48 48" style="display:block">${shapes}`);
  const png = await page.locator('svg').screenshot({ omitBackground: true });
  const path = join(import.meta.dirname, '../../resources', name);
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, name.endsWith('.ico') ? toIco(png) : png);
}
await browser.close();

/** An icon file with one 256-pixel PNG in it. */
function toIco(png: Buffer): Buffer {
  const header = Buffer.from([0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 1, 0, 32, 0, 0, 0, 0, 0, 22, 0, 0, 0]);
  header.writeUInt32LE(png.length, 14);
  return Buffer.concat([header, png]);
}
