import { parseCsv } from './parseCsv.ts';

/** What other programs call a column, without its spaces, digits and signs. */
const columnAliases: Partial<Record<string, string>> = {
  displayname: 'name',
  givenname: 'firstname',
  additionalname: 'middlename',
  familyname: 'lastname',
  company: 'companyname',
  organizationname: 'companyname',
  organizationdepartment: 'department',
  organizationtitle: 'title',
  jobtitle: 'title',
  businessphone: 'workphone',
  phone: 'mobilephone',
  webpage: 'homepage',
  websitevalue: 'homepage',
  notes: 'note',
};

/** Where a value goes that Google's tables label as "Work", "Home" or "Mobile". */
const labelledColumns: Partial<Record<string, (label: string) => string>> = {
  phonevalue: (label) =>
    /work/i.test(label) ? 'workphone' : /home/i.test(label) ? 'homephone' : 'mobilephone',
  addressformatted: (label) => (/work/i.test(label) ? 'businessaddress' : 'homeaddress'),
};

const isEmail = (title: string) => /^email(address|value)?$/.test(title);

/**
 * Reads a table of contacts that a spreadsheet or another mail program wrote. Each row has the first
 * value of each column, under the lower-case name of a contact's field. Nothing for a table without
 * email addresses.
 */
export function parseContactTable(text: string): ReadonlyMap<string, string>[] | undefined {
  let table: string[][];
  try {
    table = parseCsv(text);
  } catch {
    return undefined;
  }
  const [header = [], ...rows] = table;
  const titles = header.map((title) => title.toLowerCase().replace(/[^a-z]/g, ''));
  if (!titles.some(isEmail)) return undefined;
  // Beside a job title, "Title" is how someone is addressed.
  const ignored = titles.includes('jobtitle') ? 'title' : undefined;

  return rows.map((row) => {
    const values = new Map<string, string>();
    const put = (value: string, ...columns: string[]) => {
      const free = columns.find((column) => !values.has(column));
      if (value && free) values.set(free, value);
    };
    for (const [index, title] of titles.entries()) {
      const cell = row[index] ?? '';
      const label = row[index - 1] ?? '';
      // Google joins several values with the same label.
      const [first = '', ...others] = cell.split(' ::: ');
      if (isEmail(title)) {
        for (const email of [first, ...others]) put(email, 'email', 'homeemail', 'workemail');
      } else if (labelledColumns[title]) {
        put(first, labelledColumns[title](label));
      } else if (title !== ignored) {
        put(cell, columnAliases[title] ?? title);
      }
    }
    return values;
  });
}
