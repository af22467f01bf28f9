import { DomainError } from '@orvane/domain';

/** Another program keeps the file to itself, as a spreadsheet does on Windows with what it shows. */
export class FileInUseError extends DomainError {
  constructor() {
    super('FILE_IN_USE', 'The file is open in another program');
  }
}
