/*
 * Checks readContactFile on text as other address books export it, both vCards and tables, and
 * checks the two writers by reading their output back. The reading tests mostly use toMatchObject
 * with just the properties that matter, so a card may carry more. The round trips start from
 * contacts held in memory, write them to text and compare what readContactFile makes of that text.
 */
import { expect, it } from 'vitest';
import { readContactFile, writeCsv, writeVCards } from './contactFiles.ts';

it('reads the vCards of older programs, and those with grouped properties', () => {
  const cards = readContactFile(
    [
      'BEGIN:VCARD',
      'N;CHARSET=utf-8;ENCODING=QUOTED-PRINTABLE:=E5=BC=A0;=E4=BC=9F;;;',
      'FN;CHARSET=gb2312;ENCODING=QUOTED-PRINTABLE:=D5=C5=CE=B0',
      'LABEL;WORK;ENCODING=QUOTED-PRINTABLE:1 Dock Road=0D=0A=',
      'Shanghai',
      'TEL;CELL;VOICE:138',
      'END:VCARD',
      'BEGIN:VCARD',
      'FN:Jörg Müller',
      'item1.EMAIL;type=INTERNET;type=pref:joerg@hafen.example',
      'EMAIL;type=HOME:jm@home.example',
      'ADR;TYPE=WORK:;;1 Quay;Hamburg;;20457;Germany',
      'ADR:;;2 Lane;Kiel;;;',
      'BDAY:1970-02-03',
      'END:VCARD',
    ].join('\r\n'),
  );
  // N and FN use different charsets here and must both decode. The first EMAIL becomes the main
  // address although a second follows, and the ADR without a type becomes homeAddress because its
  // value differs from the work one.
  expect(cards).toMatchObject([
    {
      name: '张伟',
      lastName: '张',
      firstName: '伟',
      fields: { businessAddress: '1 Dock Road\r\nShanghai', mobilePhone: '138' },
    },
    {
      name: 'Jörg Müller',
      email: 'joerg@hafen.example',
      fields: {
        birthday: '{"y":1970,"m":2,"d":3}',
        homeEmail: 'jm@home.example',
        businessAddress: '1 Quay, Hamburg, 20457, Germany',
        homeAddress: '2 Lane, Kiel',
      },
    },
  ]);
});

it.each([
  ['semicolons', 'Display Name;E-mail Address;Mobile Phone\r\nAda;ada@x.example;1'],
  ['tabs', 'name\temail\tPhone\nAda\tada@x.example\t1'],
])('reads a table with %s', (_, text) => {
  const fields = { mobilePhone: '1' };
  expect(readContactFile(text)).toMatchObject([{ name: 'Ada', email: 'ada@x.example', fields }]);
});

it("reads Google's tables, whose labels tell the kind of a value", () => {
  const columns = 'First Name,Last Name,Organization Name,Organization Title,Birthday,Notes';
  const labelled =
    'E-mail 1 - Label,E-mail 1 - Value,Phone 1 - Label,Phone 1 - Value,Phone 2 - Label,Phone 2 - Value';
  // Ravi's note has a line break inside quotes, which must not end the row. His one e-mail cell
  // holds two addresses joined by “ ::: ”: the first becomes email, the second homeEmail.
  const rows = [
    'Noor,Hassan,Blue Harbor,Designer,1992-11-05,Vegetarian,Home,n@x.example,Mobile,1,,',
    'Ravi,Menon,,,,"Two\nlines",Work,r@x.example ::: r2@x.example,Work,2,Home,3',
  ];
  const [noor, ravi] = readContactFile([`${columns},${labelled}`, ...rows].join('\r\n')) ?? [];
  expect(noor).toMatchObject({
    name: 'Noor Hassan',
    email: 'n@x.example',
    fields: { companyName: 'Blue Harbor', title: 'Designer', mobilePhone: '1' },
  });
  expect(ravi).toMatchObject({
    email: 'r@x.example',
    fields: { homeEmail: 'r2@x.example', workPhone: '2', homePhone: '3', note: 'Two\nlines' },
  });
});

it("reads the job title of Outlook's tables, and not the form of address", () => {
  const text =
    'First Name,Title,E-mail Address,Job Title\r\nIngrid,Dr.,i@x.example,Pilot\r\nKofi,Mr.,k@x.example,';
  const titles = readContactFile(text)?.map(({ fields }) => fields.title);
  // Kofi's Job Title cell is empty, so his title is missing rather than “Mr.” from the Title
  // column.
  expect(titles).toEqual(['Pilot', undefined]);
});

it('tells the department of a vCard from its company', () => {
  const card = ['BEGIN:VCARD', 'FN:John', 'ORG:IBM\\; Ltd;Accounting', 'END:VCARD'].join('\r\n');
  const cards = readContactFile(card) ?? [];
  const fields = { companyName: 'IBM; Ltd', department: 'Accounting' };
  expect(cards).toMatchObject([{ fields }]);
  // The writer takes whole contacts, so the id and folderIds that a card lacks are filled in. The
  // semicolon inside “IBM; Ltd” must survive both ways.
  const written = writeVCards(cards.map((each) => ({ ...each, id: '1', folderIds: [] })));
  expect(readContactFile(written)).toEqual(cards);
});

it.each([writeCsv, writeVCards])('writes what it can read: %o', (write) => {
  const fields = { birthday: '{"y":1990,"m":5,"d":7}', note: 'Says "no", mostly;\nor yes' };
  const contact = { id: '1', name: 'Zoë', email: 'z@x.example', folderIds: [], fields };
  const text = write([contact]);
  // Files carry the plain date, not the stored JSON with y, m and d.
  expect(text).toContain('1990-05-07');
  const { id: _id, folderIds: _folderIds, ...card } = contact;
  expect(readContactFile(text)).toMatchObject([card]);
});
