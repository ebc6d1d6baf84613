/** Has work done one after the other, in as many lines as there are names. */
export class Lines {
  private readonly last = new Map<string, Promise<unknown>>();

  /** Begins when all is done that was given to the same line before, even if that has failed. */
  join<Result>(line: string, begin: () => Promise<Result>): Promise<Result> {
    const done = (this.last.get(line) ?? Promise.resolve()).then(begin, begin);
    this.last.set(line, done);
    const leave = () => this.last.get(line) === done && this.last.delete(line);
    done.then(leave, leave);
    return done;
  }

  /** Waits for all who stand there now. */
  async end(line: string) {
    await this.last.get(line)?.catch(() => undefined);
  }
}
