import { isApproved, plainShopkey, type Shop, shopPath } from '#records';
import type { Disk } from '../disk';
import { CloudError } from '../errors';
import type { Documents as Engine } from '../firestore/documents';
import { parseFieldPath, valueAt } from '../firestore/field-path';
import { collectionOf, lastSegment } from '../firestore/names';
import { fromFields } from '../firestore/plain';
import type { Change, StoredDocument } from '../firestore/store';
import type { Backend, Resources, Trigger } from '../functions/function';
import type { Outside } from '../functions/outside';
import { isId } from '../input';
import type { Limits } from '../limits';
import { Lines } from '../lines';
import { nextTurn } from '../turns';
import { LocalDocuments } from './documents';
import { Timetable } from './timetable';

const LOOK_FOR_JOBS_MS = 10_000;
/** In one turn of the event loop. A first step may take thirty milliseconds, when it reads a large shop. */
const TRIGGERS_AT_ONCE = 10;
/** To go through a document of so many characters takes as long as another trigger. */
const CHARACTERS_OF_A_TRIGGER = 100_000;

interface Parts {
  disk: Disk;
  limitsOf: (project: string) => Limits;
  hasRoom: () => boolean;
  engineOf: (project: string) => Engine;
  outsideOf: (project: string) => Outside;
}

/** What stands in the pattern's braces, if the collection is one of the pattern's. */
export function paramsOf(pattern: string, collection: string) {
  const [wanted, found] = [pattern.split('/'), collection.split('/')];
  if (wanted.length !== found.length || wanted.some((segment, at) => !segment.startsWith('{') && segment !== found[at])) return undefined;
  return Object.fromEntries(wanted.flatMap((segment, at) => (segment.startsWith('{') ? [[segment.slice(1, -1), found[at]]] : [])));
}

/** A document's plain data, made once for all triggers: a large order has eight. None of them changes it. */
const data = new WeakMap<StoredDocument, object>();
function dataOf(document: StoredDocument): object {
  const known = data.get(document) ?? fromFields(document.fields);
  data.set(document, known);
  return known;
}

/** The trigger's part in a change, if it has one. */
function reactionOf(
  trigger: Trigger<object>,
  { path, before, after }: Change,
  at = new Date(),
): ((resources: Resources) => unknown) | undefined {
  const params = paramsOf(trigger.collection, collectionOf(path));
  if (!params) return undefined;
  const place = { path, id: lastSegment(path), params, at };
  if (before && after && trigger.changed)
    return resources => trigger.changed?.({ ...place, before: dataOf(before), after: dataOf(after) }, resources);
  if (after && !before && trigger.created) return resources => trigger.created?.({ ...place, after: dataOf(after) }, resources);
  if (before && !after && trigger.deleted) return resources => trigger.deleted?.({ ...place, before: dataOf(before) }, resources);
  return undefined;
}

function shopkeyOf({ collection, inTurn = 'shopkey' }: Trigger<object>, { path, before, after }: Change) {
  const value = valueAt((after ?? before)!.fields, parseFieldPath(inTurn));
  return paramsOf(collection, collectionOf(path))?.['shopkey'] ?? (value && 'stringValue' in value ? value.stringValue : undefined);
}

/** Hosts the functions in the local cloud: gives them their resources and their clock, and runs triggers and jobs. */
export class Runner {
  private readonly lasting = new Map<string, Resources>();
  private readonly leads = new Map<string, number>();
  private readonly running = new Set<Promise<unknown>>();
  /** Of the triggers that run one after the other. */
  private readonly lines = new Lines();
  private readonly timetable: Timetable;
  private timer?: NodeJS.Timeout;

  constructor(
    readonly backend: Required<Backend>,
    private readonly parts: Parts,
  ) {
    this.timetable = new Timetable(parts.disk);
  }

  resources(project: string): Resources {
    const lasting = this.lasting.get(project) ?? this.makeResources(project);
    this.lasting.set(project, lasting);
    return { ...lasting, now: this.now(project) };
  }

  /** How far the project's clock is set ahead, in milliseconds. The dates that the database sets itself do not follow it. */
  lead(project: string) {
    return this.leads.get(project) ?? 0;
  }

  now(project: string) {
    return new Date(Date.now() + this.lead(project));
  }

  /** Moves the project's clock, and waits for the jobs that have come due by it: each runs once, however far the step. */
  async advance(project: string, ms: number) {
    this.startDueJobs(project);
    await this.idle();
    this.leads.set(project, this.lead(project) + ms);
    this.startDueJobs(project);
    await this.idle();
  }

  /** From now on the project's jobs run by themselves. */
  keepSchedule(project: string) {
    this.timer = setInterval(() => this.startDueJobs(project), LOOK_FOR_JOBS_MS).unref();
  }

  /** Triggers begin when the commit is over, so that they may write and cannot make it fail. Of hundreds, other requests go in between. */
  startTriggers(project: string, changes: Change[], ended: () => void) {
    const at = this.now(project);
    const lineOf = this.linesIn(project);
    let turn = Promise.resolve();
    let begun = 0;
    const runs = Object.entries(this.backend.triggers).flatMap(([name, trigger]) =>
      changes.flatMap(change => {
        const react = reactionOf(trigger, change, at);
        if (!react) return [];
        const line = trigger.inTurn && lineOf(shopkeyOf(trigger, change));
        const share = 1 + Math.floor(((change.before?.size ?? 0) + (change.after?.size ?? 0)) / CHARACTERS_OF_A_TRIGGER);
        begun += share;
        if (begun > TRIGGERS_AT_ONCE) {
          begun = share;
          turn = turn.then(() => nextTurn());
        }
        const ownTurn = turn;
        const run = async () => {
          await ownTurn;
          return react(this.resources(project));
        };
        return [this.track(`The trigger ${name} of ${change.path}`, line === undefined ? run() : this.lines.join(line, run))];
      }),
    );
    return runs.length ? this.track('The end of triggers', Promise.all(runs).then(ended)) : undefined;
  }

  hasTrigger(change: Change) {
    return Object.values(this.backend.triggers).some(trigger => reactionOf(trigger, change));
  }

  /** Makes `idle` wait for the work, and logs its failure. */
  track(what: string, work: Promise<unknown>) {
    const run: Promise<unknown> = work
      .catch((error: unknown) => console.error(`${what} failed.`, error instanceof CloudError ? error.message : error))
      .finally(() => this.running.delete(run));
    this.running.add(run);
    return run;
  }

  /** Waits until no trigger or job runs, nor any that these have set off. */
  async idle() {
    while (this.running.size) await Promise.all(this.running);
  }

  async close() {
    clearInterval(this.timer);
    await this.idle();
  }

  private makeResources(project: string): Resources {
    const { engineOf, limitsOf, hasRoom, outsideOf } = this.parts;
    return {
      ...outsideOf(project),
      documents: new LocalDocuments(engineOf(project)),
      supportDocuments: () => this.resources(`${project}-support`).documents,
      // Only a place for each run's own time: objects that gain a field while they are copied pile up in the memory.
      now: this.now(project),
      hasRoom,
      limits: limitsOf(project),
    };
  }

  /**
   * Each approved shop has a line of its own, so that its large documents hold up no other's. The rest share the one without a name: anybody
   * can have any number of such shops. Reads each shop once, as a commit may hold hundreds of its changes.
   */
  private linesIn(project: string) {
    const lines = new Map<string, string>();
    return (shopkey: string | undefined) => {
      const unapproved = `${project}/no approved shop`;
      if (!isId(shopkey)) return unapproved;
      const path = shopPath(plainShopkey(shopkey));
      if (!lines.has(path)) lines.set(path, isApproved(this.parts.engineOf(project).get<Shop>(path)) ? `${project}/${path}` : unapproved);
      return lines.get(path)!;
    };
  }

  private startDueJobs(project: string) {
    for (const [name, job] of Object.entries(this.backend.jobs)) {
      const run = async () => {
        const resources = this.resources(project);
        if (this.timetable.takeTurn(project, name, job.schedule, resources.now)) await job.run(resources);
      };
      void this.track(`The job ${name}`, run());
    }
  }
}
