import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { type List, valueAt } from './path';

type Wanted = string | number | boolean | null | undefined;

const normalised = (value: unknown) => String(value).toLowerCase().replaceAll(' ', '');

function filter<Element>(list: List<Element>, fields: string[], matches: (found: unknown) => boolean, exclude?: boolean) {
  return (list ?? []).filter(element => matches(valueAt(element, fields)) === !exclude);
}

function matchAsText<Element>(list: List<Element>, path: string, value: Wanted, exclude?: boolean): Element[] {
  if (!value || value === 'All') return (list ?? []) as Element[];
  const wanted = normalised(value);
  return filter(list, path.split('.', 2), found => normalised(found) === wanted, exclude);
}

/** Keeps the elements whose field reads as the value, whatever its case and blanks. `true` keeps those where it is set. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'MatchPipe' })
export class MatchPipe implements PipeTransform {
  transform<Element>(list: List<Element>, path: string, value: Wanted, exclude?: boolean): Element[] {
    return value === true ? filter(list, path.split('.', 2), Boolean, exclude) : matchAsText(list, path, value, exclude);
  }
}

/** The filter for lists that change in place. */
@Pipe({ name: 'MatchPF', pure: false })
export class MatchPF implements PipeTransform {
  transform<Element>(list: List<Element>, path: string, value: string | null | undefined, exclude?: boolean): Element[] {
    return matchAsText(list, path, value, exclude);
  }
}

/** Compares texts only, up to three fields deep. The empty text is a value like any other. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'CatgoryPipe', pure: false })
export class CatgoryPipe implements PipeTransform {
  transform<Element>(list: List<Element>, path: string, value: string, exclude?: boolean): Element[] {
    if (!list || value === 'All') return (list ?? []) as Element[];
    const fields = path.split('.');
    if (fields.length > 3) {
      console.log('too many split str');
      return [];
    }
    const wanted = normalised(value);
    return filter(list, fields, found => typeof found === 'string' && normalised(found) === wanted, exclude);
  }
}
