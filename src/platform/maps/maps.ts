import { Injectable } from '@angular/core';
import type { Coordinates } from '#records';
import { type DirectionsAnswer, type GeocodeAnswer, pointText, type TimeZoneAnswer, type Trip } from '#records/geo';
import { CloudFunctions } from '../functions';
import { within } from '../patience';

export interface Place extends Coordinates {
  /** As the maps service writes it. */
  address: string;
}

const PATIENCE_MS = 10_000;

/** The maps service, behind the function that holds its key. Every question fails when it gets no answer in time. */
@Injectable({ providedIn: 'root' })
export class Maps {
  constructor(private readonly functions: CloudFunctions) {}

  /** The best match first; none for an unknown address. Undefined when the service answers without having looked. */
  async find(address: string): Promise<Place[] | undefined> {
    const answer = await this.ask<GeocodeAnswer>('geocode/json', { address });
    return answer?.results?.flatMap(({ geometry, formatted_address = address }) =>
      geometry?.location ? [{ address: formatted_address, latitude: geometry.location.lat, longitude: geometry.location.lng }] : [],
    );
  }

  async addressAt(point: Coordinates): Promise<string | undefined> {
    return (await this.ask<GeocodeAnswer>('geocode/json', { latlng: pointText(point) }))?.results?.[0]?.formatted_address;
  }

  /** For people who are signed in. */
  async timeZoneAt(point: Coordinates): Promise<string | undefined> {
    return (await this.ask<TimeZoneAnswer>('timezone/json', { location: pointText(point) }))?.timeZoneId;
  }

  /** The streets around a marked point, 600 by 300, as the address of an image. For people who are signed in. */
  async pictureOf(point: Coordinates): Promise<string | undefined> {
    return (await this.ask<{ image?: string }>('staticmap', { center: pointText(point) }))?.image;
  }

  /** For drivers. */
  async directions(trip: Trip): Promise<DirectionsAnswer> {
    return { routes: (await this.ask<Partial<DirectionsAnswer>>('directions/json', trip))?.routes ?? [] };
  }

  private ask<T>(service: string, parameters: Record<string, string>) {
    return within(PATIENCE_MS, this.functions.get<T>(`/maps/api/${service}`, parameters));
  }
}
