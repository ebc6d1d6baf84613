/** Does a job's work for each record of many shops. People can store nonsense in theirs, which must not keep it from the others. */
export async function oneByOne<Found extends { id: string }>(found: Found[], work: (record: Found) => Promise<unknown>) {
  for (const record of found)
    await work(record).catch((error: unknown) => console.error(`A job has left out the record ${record.id}.`, error));
}
