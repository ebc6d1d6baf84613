import { randomUUID } from 'node:crypto';
import { statSync } from 'node:fs';
import type { Disk } from '../disk';
import { Clock, type Micros } from './time';

/** So soon after a kill, nobody has put other data in the place of these and taken them away again. */
const SOON: Micros = 30_000_000;
/** So that the disk is written to only every other second while devices just read. A start takes longer, and its clock is then right. */
const NOTED_AHEAD: Micros = 2_000_000;

const schema = `
  CREATE TABLE IF NOT EXISTS dataSet (id TEXT NOT NULL, lastCommit INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS inUse (file INTEGER NOT NULL, opened INTEGER NOT NULL)`;

/**
 * One use of the stored documents, up to an orderly end. Before it, a later state of them may have been in their place, of which they are a
 * backup, so devices load anew what they follow. What a device heard last could not tell: it keeps documents that it heard of otherwise.
 * A start just after a kill goes on with the same opening, and devices with what they have.
 */
export class Opening {
  /** Tells it from all others, also of the same data. */
  readonly id: string;
  readonly clock: Clock;
  /**
   * When it began; 0 for new data. Devices keep what they have seen, and take only what is newer. So all that was stored before counts as
   * written at this time.
   */
  readonly time: Micros;
  /** No device has been told a later time. */
  private told: Micros;
  private readonly stamp;

  constructor(private readonly disk: Disk) {
    disk.exec(schema);
    disk.prepare('INSERT INTO dataSet SELECT ?, 0 WHERE NOT EXISTS (SELECT * FROM dataSet)').run([randomUUID()]);
    this.stamp = disk.prepare('UPDATE dataSet SET lastCommit = ?');
    const { id, lastCommit } = disk.prepare('SELECT * FROM dataSet').get() as { id: string; lastCommit: Micros };
    this.clock = new Clock(lastCommit);
    this.told = lastCommit;

    // Of a copy, the file has another number.
    const cutOff = disk.prepare('SELECT opened FROM inUse WHERE file = ?').get([this.file()]) as { opened: Micros } | undefined;
    const goesOn = cutOff && Math.abs(Date.now() * 1000 - lastCommit) < SOON;
    this.id = goesOn ? id : randomUUID();
    this.time = goesOn ? cutOff.opened : lastCommit && this.clock.next();
    if (!goesOn) this.begin();
  }

  /** Devices take nothing older than what they were told last, and after the next start the clock may stand behind that. */
  noteTold(time: Micros) {
    if (time <= this.told) return;
    this.told = time + NOTED_AHEAD;
    this.unlessFull(() => this.stamp.run([this.told]));
  }

  /** Called in the transaction that stores the commit. */
  noteCommit(time: Micros) {
    this.stamp.run([Math.max(time, this.told)]);
  }

  /** From now on, other data may take the place of these. */
  end() {
    this.unlessFull(() => this.disk.exec('DELETE FROM inUse'));
  }

  private begin() {
    const { disk } = this;
    const note = disk.transaction(() => {
      disk.prepare('UPDATE dataSet SET id = ?').run([this.id]);
      disk.exec('DELETE FROM inUse');
      disk.prepare('INSERT INTO inUse VALUES (?, ?)').run([this.file(), this.time]);
    });
    this.unlessFull(note);
  }

  private file(): number {
    const { file } = this.disk.prepare('PRAGMA database_list').get() as { file: string };
    return file ? statSync(file).ino : 0;
  }

  private unlessFull(write: () => unknown) {
    try {
      write();
    } catch {
      // A full disk keeps nobody from reading, nor the cloud from starting and ending. The next commit notes the time too.
    }
  }
}
