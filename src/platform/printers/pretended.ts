import { inject } from '@angular/core';
import { Cloud } from '../cloud';
import { dialByRelay } from './tcp-relay';

/** How a pretended device answers. */
export type Behaviour = 'succeed' | 'refuse' | 'silent';

export async function answerAs(behaviour: Behaviour): Promise<void> {
  if (behaviour === 'refuse') throw new Error('The printer refuses.');
  if (behaviour === 'silent') await new Promise(() => undefined);
}

/** Where a pretended printer puts the bytes that it is sent. */
export type Paper = (bytes: Uint8Array) => void;

/** Pieces that follow each other as closely as this belong to one job. */
const JOB_GAP_MS = 50;

/** Shows each job on the control page, under the printer's name. */
export function paperOfTheLocalCloud(name: string): Paper {
  const cloud = inject(Cloud);
  const pieces: Uint8Array[] = [];
  let timer: ReturnType<typeof setTimeout>;
  const show = async (job: Uint8Array[]) => {
    const connection = await dialByRelay(cloud, { pretended: name });
    for (const piece of job) await connection.write(piece);
    await connection.end();
  };
  return bytes => {
    pieces.push(bytes);
    clearTimeout(timer);
    timer = setTimeout(() => show(pieces.splice(0)).catch(error => console.warn('The paper cannot be shown.', error)), JOB_GAP_MS);
  };
}
