/*
 * Loads the spreadsheet library on demand and turns rows into an xlsx file in memory. A failed
 * import comes back as an err value, so callers of loadXlsx check the result before passing the
 * module to buildXlsx.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

type Xlsx = typeof import('@e965/xlsx');

const mimeType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

export async function loadXlsx(): Promise<EitherResult<Xlsx>> {
  try {
    return ok(await import('@e965/xlsx'));
  } catch (cause) {
    const code = GlobalErrCode.MAIL_MERGE_IMPORT_XLSX_FAILED;
    return err({ code, reason: 'load xlsx failed', cause });
  }
}

export function buildXlsx({ utils, write }: Xlsx, rows: unknown[][], fileName = 'data.xlsx'): File {
  const workbook = utils.book_new(utils.aoa_to_sheet(rows), 'Sheet1');
  const content: ArrayBuffer = write(workbook, { bookType: 'xlsx', type: 'array' });
  return new File([content], fileName, { type: mimeType });
}
