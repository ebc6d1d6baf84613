import {
  createEnvironmentInjector,
  type EnvironmentInjector,
  Injector,
  NgZone,
  type Provider,
  type ProviderToken,
  type Type,
  ɵINJECTOR_SCOPE,
} from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { deleteApp } from 'firebase/app';
import { randomUUID } from 'node:crypto';
import { onTestFinished } from 'vitest';
import { AuthDataService, GlobalVarService, loadOrderPrinter } from '#app';
import { Cloud, Database, DeviceStorage, localSettings, Shell, SignIn, type SimulatedShell, type Simulation, TabStorage } from '#platform';
import { TcpPort } from '#platform/printers';
import { Presenter } from '#ui';
import { Person } from './people';
import { dialByNode } from './printers';
import type { TestProject } from './project';
import { simulatedShell } from './shell';
import type { TestDatabase } from './untyped';
import { memoryStorage } from './storage';

export interface DeviceOptions {
  /** Who is signed in; nobody unless told. The account is made on the way, the user's document is the test's business. */
  uid?: string;
  /** Starts the session and waits until `gv` holds the user and their shop. */
  session?: boolean;
  /** What the device's storage holds at the start. */
  stored?: Record<string, unknown>;
  /** What the tab holds from before a reload. */
  tab?: TabStorage;
  shell?: Partial<Simulation>;
  /** The person allows notifications, so the session registers the device for pushes. */
  push?: boolean;
  /** Stand-ins for services of the app. */
  providers?: Provider[];
}

const PASSWORD = 'test-password';
const now = <T>(work: () => T) => work();

/** The app's real services on one phone, under the real access rules, with a person in place of the screen. */
export class TestDevice {
  readonly person = new Person();
  readonly navigation = this.person.navigation;
  readonly db: TestDatabase;
  readonly gv: GlobalVarService;
  readonly shell: SimulatedShell;
  private readonly injector: EnvironmentInjector;

  constructor(
    private readonly project: TestProject,
    options: DeviceOptions,
  ) {
    const cloud = new Cloud(localSettings(project.cloud.origin, project.id), { name: randomUUID() });
    this.db = new Database(cloud.openMainDatabase()) as TestDatabase;
    this.shell = simulatedShell({ db: this.db, cloud, ...options.shell });
    if (!options.push) this.shell.push.answer = 'refused';
    this.injector = createEnvironmentInjector(
      [
        // Makes this injector the home of every service that is provided in "root".
        { provide: ɵINJECTOR_SCOPE, useValue: 'root' },
        { provide: Cloud, useValue: cloud },
        { provide: Database, useValue: this.db },
        { provide: Shell, useValue: this.shell },
        { provide: DeviceStorage, useValue: memoryStorage(options.stored) },
        { provide: TabStorage, useValue: options.tab ?? memoryStorage() },
        { provide: Presenter, useValue: this.person },
        { provide: TcpPort, useValue: new TcpPort(dialByNode) },
        { provide: loadOrderPrinter, useValue: () => import('#printing').then(m => m.PrinterService) },
        { provide: Router, useValue: this.navigation },
        { provide: NavController, useValue: this.navigation },
        { provide: NgZone, useValue: { run: now, runOutsideAngular: now } },
        options.providers ?? [],
      ],
      Injector.NULL as EnvironmentInjector,
    );
    this.gv = this.get(GlobalVarService);
    onTestFinished(async () => {
      this.injector.destroy();
      await this.db.close();
      await deleteApp(cloud.app);
    });
  }

  /** The device's one instance of a service. */
  get<T>(service: ProviderToken<T>): T {
    return this.injector.get(service);
  }

  /** A new page or component with all that its constructor asks for. Its `ngOnDestroy` runs when the test ends. */
  make<T extends object>(type: Type<T>, inputs: Partial<T> = {}, providers: Provider[] = []): T {
    const injector = createEnvironmentInjector([type, providers], this.injector);
    onTestFinished(() => injector.destroy());
    return Object.assign(injector.get(type), inputs);
  }

  /** Starts the session as the root component does, and waits until it knows the user and the shop. */
  async startSession() {
    const authdata = this.get(AuthDataService);
    await authdata.inituser();
    await authdata.knownUser();
    await authdata.knownShop();
    return authdata;
  }

  async signIn(uid: string) {
    const email = await this.project.accountOf(uid, PASSWORD);
    await this.get(SignIn).withPassword(email, PASSWORD);
  }
}

export async function deviceOn(project: TestProject, options: DeviceOptions = {}): Promise<TestDevice> {
  const device = new TestDevice(project, options);
  await device.gv.ready;
  if (options.uid) await device.signIn(options.uid);
  if (options.session) await device.startSession();
  return device;
}
