import { Injectable, NgZone } from '@angular/core';
import {
  createUserWithEmailAndPassword,
  onAuthStateChanged,
  PhoneAuthProvider,
  signInWithCredential,
  signInWithEmailAndPassword,
  signOut,
} from 'firebase/auth';
import { Observable } from 'rxjs';
import { Cloud } from './cloud';
import { errorCode } from './database/database';
import { Shell } from './shell/shell';

/** Who is signed in, as the sign-in service knows them. */
export interface Account {
  uid: string;
  phoneNumber: string | null;
}

export interface CodeRequest {
  /** In international form. */
  number: string;
  /** The id of the element that carries a browser's invisible reCAPTCHA check. */
  checkElement: string;
  /** Android read the code from the message by itself. */
  retrieved(verificationId: string, code: string): void;
}

/** Every way of signing in ends in the web SDK, also in the shell: the database and the functions use its token. */
@Injectable({ providedIn: 'root' })
export class SignIn {
  /** Silent until the SDK has checked a stored sign-in with the server, which on a bad line takes up to a minute. */
  readonly account$ = new Observable<Account | null>(accounts =>
    onAuthStateChanged(this.cloud.auth, user =>
      this.zone.run(() => accounts.next(user && { uid: user.uid, phoneNumber: user.phoneNumber })),
    ),
  );

  constructor(
    private readonly cloud: Cloud,
    private readonly shell: Shell,
    private readonly zone: NgZone,
  ) {}

  /** Sends the SMS and gives the id that `withCode` needs. */
  async sendCode(request: CodeRequest): Promise<string> {
    const { sendCode } = await import('./sign-in-phone');
    return sendCode(this.cloud.auth, this.shell, request);
  }

  /** Gives the uid of whoever is signed in now. */
  async withCode(verificationId: string, code: string): Promise<string> {
    return (await signInWithCredential(this.cloud.auth, PhoneAuthProvider.credential(verificationId, code))).user.uid;
  }

  async withPassword(email: string, password: string): Promise<void> {
    await signInWithEmailAndPassword(this.cloud.auth, email, password);
  }

  /** Also signs the person in. An earlier try whose answer was lost has made the account already: its password opens it. */
  async createAccount(email: string, password: string): Promise<{ uid: string; isNew: boolean }> {
    const { auth } = this.cloud;
    try {
      return { uid: (await createUserWithEmailAndPassword(auth, email, password)).user.uid, isNew: true };
    } catch (error) {
      if (errorCode(error) !== 'auth/email-already-in-use') throw error;
      const existing = await signInWithEmailAndPassword(auth, email, password).catch(() => undefined);
      if (!existing) throw error;
      return { uid: existing.user.uid, isNew: false };
    }
  }

  signOut(): Promise<void> {
    return signOut(this.cloud.auth);
  }
}
