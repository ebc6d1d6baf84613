import { inject } from '@angular/core';
import { Messages } from '#ui';

/** What the editor asks and tells. */
export const editorMessages = () => inject(Messages).withDefaults({ toast: { duration: 2200 } });
