import { useEffect, useState } from "react";
import { type ApiResult, request, serviceRequest } from "#shell/net";

interface ContentObject {
  id: string;
  name: string;
}

export default function Library() {
  const [objects, setObjects] = useState<ContentObject[]>([]);
  useEffect(() => {
    request(
      serviceRequest("get", "/cms/instances/folder/cms_folder/subscription-root/items?include-total=true"),
    ).then(({ status, data }: ApiResult) => {
      if (status === 200)
        setObjects((data as { _embedded: { collection: ContentObject[] } })._embedded.collection);
    });
  }, []);
  return (
    <ul>
      {objects.map((object) => (
        <li key={object.id}>{object.name}</li>
      ))}
    </ul>
  );
}
