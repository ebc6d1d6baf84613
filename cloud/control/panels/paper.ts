import { notFound } from '../../errors';
import { readJob, textOf } from '../../printers/read-job';
import type { Panel } from '../panel';

/** The simulated shell's USB printer is sent UTF-8; the others are Korean ones, unless another kind is chosen. */
const codePageOf = (printer: string, madeFor = 'cp949') => (printer === 'USB' ? 'utf8' : madeFor);

/** A printer knows no projects: all of them share the one roll. */
export const paper: Panel = {
  read: ({ paperPrinter: { address, on, jobs } }) => ({
    address,
    on,
    jobs: jobs.map(({ bytes, ...job }) => {
      const did = new Set(readJob(bytes).map(({ kind }) => kind));
      return {
        ...job,
        size: bytes.length,
        beep: did.has('beep'),
        drawer: did.has('drawer'),
        text: textOf(bytes, codePageOf(job.printer)).join('\n'),
      };
    }),
  }),
  actions: {
    async draw({ paperPrinter }, _project, input) {
      const id = input.number('id', 1, Number.MAX_SAFE_INTEGER);
      const job = paperPrinter.jobs.find(each => each.id === id);
      if (!job) throw notFound('That job is no longer kept.');
      // The barcode library is large, and most clouds never show paper.
      const { drawPaper } = await import('../../printers/draw-paper');
      const madeFor = input.oneOf('madeFor', ['cp949', 'cp936', 'cp950', 'cp932']);
      const read = [job.bytes, codePageOf(job.printer, madeFor), madeFor] as const;
      return { svg: drawPaper(readJob(...read), input.number('columns', 30, 70)), text: textOf(...read).join('\n') };
    },
    async power({ paperPrinter }, _project, input) {
      await (input.flag('on') ? paperPrinter.switchOn() : paperPrinter.switchOff());
    },
    clear: ({ paperPrinter }) => paperPrinter.clear(),
  },
};
