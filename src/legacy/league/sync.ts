import { registrationService, syncService } from '../../sync/service';
import { publish } from '../window';

/** Only where the client has its side document. */
export function publishSync(): void {
  publish({ VqM22Sync: syncService, VqM21: syncService, VqRegistrationSync: registrationService });
}
