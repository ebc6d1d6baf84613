import { Subject } from 'rxjs';

type Happening = 'exit' | 'sound' | 'silenced' | 'notice' | 'push' | 'shared' | 'copied' | 'opened' | 'closed';

const KEPT = 200;

/** What a real phone would have shown, played or handed to another app. */
export class Journal {
  readonly entries: { kind: Happening; text: string }[] = [];
  /** An entry was added, or the phone's state changed. */
  readonly changed = new Subject<void>();

  note(kind: Happening, text: string) {
    if (this.entries.push({ kind, text }) > KEPT) this.entries.shift();
    this.changed.next();
  }

  /** The texts of one kind, oldest first. */
  of(kind: Happening): string[] {
    return this.entries.filter(entry => entry.kind === kind).map(entry => entry.text);
  }
}
