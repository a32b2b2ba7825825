import { readEscpos } from '../demo/printer/escpos.ts';
import { Paper, type Sheet } from '../demo/printer/paper.ts';
import type { DeviceAnswer, DeviceRequest } from '../host/deviceRequest.ts';

/** The receipt printer at the till. It outlives the register, and never fails. */
export interface Printer {
  sheets: Sheet[];
  answer(request: DeviceRequest): DeviceAnswer;
}

export function createPrinter(): Printer {
  const paper = new Paper();
  const sheets: Sheet[] = [];
  return {
    sheets,
    answer: ({ body = '' }) => {
      const [, job = ''] = /<command>([0-9a-f]*)<\/command>/.exec(String(body)) ?? [];
      for (const command of readEscpos(Buffer.from(job, 'hex'))) {
        const sheet = paper.print(command);
        if (sheet) sheets.push(sheet);
      }
      return { status: 200, headers: {}, body: Buffer.from('<response success="true" code=""/>') };
    },
  };
}
