import { useCallback, useEffect, useState } from 'react';

/** Brings what somebody has just added into view. It is told by its element's id, once the list has it. */
export function useArrival(): (elementId: string) => void {
  const [arrived, setArrived] = useState({ elementId: '' });
  useEffect(() => {
    document.getElementById(arrived.elementId)?.scrollIntoView({ block: 'center' });
  }, [arrived]);
  return useCallback(elementId => setArrived({ elementId }), []);
}
